/*
 * Lists the help popovers by location, each with its placement and its pages of text, picture,
 * links and hotkey. HelpPopover looks an entry up by its location, hands the entry itself to
 * placePopover as the placement, and passes its content to HelpPages. The small builders place,
 * page and entry keep the table short; what they can't express is spread over their result.
 */
import type { ComponentType } from 'react'
import type { HelpTarget } from '../../../protocols/helpPages'
import type { CommandName } from '../../foundation/commands/commandTable'
import { strings } from '../../resources/strings'
import * as pictures from './helpPictures'
import type { Placement } from './placePopover'

export interface HelpPage {
  /**
   * Also the React key of the page and the label of its dot, so it must differ between the pages
   * of one entry.
   */
  header: string
  detail: string
  /** The inside of a drawing of 316 by 132. */
  Picture?: ComponentType
  /**
   * The popover shows the first hotkey of this command beside the header, and nothing if there is
   * none.
   */
  hotkeyCommand?: CommandName
  /**
   * A link without a text gets the general "learn more" label.
   */
  links?: readonly { target: HelpTarget; text?: string }[]
}

interface HelpEntry extends Placement {
  content: readonly HelpPage[]
}

/**
 * Derived from the table, so a new entry is a valid location at once, and removing one makes its
 * remaining uses fail to compile.
 */
export type HelpLocation = keyof typeof helpConfig

const { help } = strings

/**
 * Adjustments that are left out are 0: place('left', 'below', -7) shifts only the horizontal
 * position.
 */
const place = (
  horizontalPosition: Placement['horizontalPosition'],
  verticalPosition: Placement['verticalPosition'],
  horizontalAdjustment = 0,
  verticalAdjustment = 0,
): Placement => ({ horizontalPosition, verticalPosition, horizontalAdjustment, verticalAdjustment })

/**
 * Takes at most one link. Picture and links are written after the texts and replace whatever these
 * contain, even with undefined or an empty list. An entry that needs two links or a hotkey
 * therefore spreads the result and adds its own fields after it, as "scripting" and
 * "waveformToggle" do.
 */
const page = (texts: HelpPage, Picture?: ComponentType, target?: HelpTarget, text?: string): HelpPage => ({
  ...texts,
  Picture,
  links: target ? [{ target, text }] : [],
})

/**
 * The order of the arguments is the order in which the pages are leafed through. With a single
 * page the popover has no arrows or dots.
 */
const entry = (placement: Placement, ...content: HelpPage[]): HelpEntry => ({ ...placement, content })

/** Every control that explains itself: where its popover stands, and what that says. */
export const helpConfig = {
  helpToggle: entry(place('left', 'below', -7), page(help.helpToggle, pictures.Tips)),
  suggestedEdits: entry(
    place('right', 'below', 7),
    page(help.suggestedEditsPage1, pictures.FillerWords, 'HelpSuggestedEdits'),
    page(help.suggestedEditsPage2, pictures.RepeatedWords, 'HelpSuggestedEdits'),
    page(help.suggestedEditsPage3, pictures.Undelete, 'HelpSuggestedEdits'),
  ),
  translateButton: entry(place('right', 'below'), page(help.translateButton, pictures.Translation)),

  fileDropZone: entry(
    place('right', 'aside'),
    page(help.fileDropZone, pictures.FileDrop, 'LearnMoreImportFormats'),
  ),
  scripting: entry(
    place('right', 'aside', -400, 16),
    {
      ...page(help.addText, pictures.Typing),
      links: [
        { target: 'HelpGenerateScript', text: help.learnMore.generateScript },
        { target: 'HelpTextToSpeech', text: help.learnMore.textToSpeech },
      ],
    },
    page(help.paragraphsAndSections, pictures.Paragraphs),
  ),
  editGeneratedAudio: entry(
    place('right', 'aside', -316, 16),
    page(help.editGeneratedAudio, pictures.EditedSpeech),
  ),
  generateButtonCarousel: entry(
    place('right', 'belowWithAboveFallback', 21, -8),
    page(help.generateScriptCarousel, pictures.WrittenScript, 'HelpGenerateScript'),
    page(help.generateAudioCarousel, pictures.SpokenScript, 'HelpTextToSpeech'),
    page(help.generateAvatarCarousel, pictures.Presenter, 'HelpVideoAvatar'),
  ),
  createWithUserAudio: entry(
    place('right', 'below', 21, -8),
    page(help.createUserAudio, undefined, 'HelpTextToSpeech'),
  ),
  createFlyout: entry(
    place('right', 'belowWithAboveFallback', 21, -8),
    page(help.createFlyout, undefined, 'HelpTextToSpeech'),
  ),
  modifyFlyout: entry(
    place('right', 'below', 21, -8),
    page(help.modifyFlyout, undefined, 'HelpTextToSpeech'),
  ),

  sceneBar: entry(
    place('right', 'above'),
    page(help.sceneBar, pictures.SceneBar, 'HelpSceneBar', help.learnMore.sceneBar),
  ),
  waveformToggle: entry(place('right', 'above'), {
    ...page(help.waveformToggle, pictures.Waveform, 'HelpSuggestedEdits'),
    hotkeyCommand: 'toggleWaveform',
  }),
  recordButton: entry(place('right', 'above'), page(help.recordButton, pictures.Recording, 'HelpRecord')),
  playbackMode: entry(place('left', 'above', 18), page(help.playbackMode, pictures.Loop)),
  toggleVideoPreview: entry(
    place('left', 'above'),
    page(help.toggleVideoPreview, pictures.Preview, 'HelpVideoPreview'),
  ),
  propertiesPanelToggle: entry(
    place('left', 'above'),
    {
      ...page(help.propertiesPanelToggle, pictures.Dials, 'HelpAudioFx'),
      hotkeyCommand: 'togglePropertiesPanel',
    },
    {
      ...page(help.propertiesPanelCustomEffects, pictures.PlugIn, 'HelpAudioFx'),
      hotkeyCommand: 'togglePropertiesPanel',
    },
  ),
  individualFx: entry(place('left', 'aside'), page(help.individualFx, pictures.EffectSwitch, 'HelpAudioFx')),
}
