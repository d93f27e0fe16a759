/*
 * Tells the controls of effect parameters which choices to offer and whether to keep to whole
 * numbers. Tables join the engine's parameter names and value texts with the labels of the
 * interface, some by effect and some common to all. `getEffectConstant` looks in the effect's own
 * table first, then in the common one, and throws or returns undefined when neither has an answer.
 */
import {
  type EffectTable,
  effects,
  entryOf,
  effectParameters as names,
  parameterStringValues as texts,
} from '../../engine/effects'
import { eqBandIndices } from '../resources/effectLabels'
import { propertiesPanelStrings } from '../resources/effectTexts'

interface ParameterOption {
  /** As the engine says it. */
  value: string
  label: string
}

/**
 * Both fields are optional, and a missing one means that the lookup goes on to the common
 * constants.
 */
interface ParameterConstants {
  /** Otherwise the control has two decimals. */
  snapToWholeNumbers?: true
  options?: readonly ParameterOption[]
}

type ConstantsByParameter = Readonly<Record<string, ParameterConstants>>

/**
 * One object for all such parameters, as nothing in it depends on the parameter.
 */
const wholeNumber: ParameterConstants = { snapToWholeNumbers: true }

/** Pairs the engine's texts with the labels of their choices. */
const choices = <Key extends string>(labels: Record<Key, string>, values: Record<Key, string>) => ({
  options: (Object.keys(values) as Key[]).map(key => ({ value: values[key], label: labels[key] })),
})

/**
 * Found by parameter name alone, so these also hold for plug-ins that no table lists.
 */
const common = {
  [names.processing]: wholeNumber,
  [names.outputGain]: wholeNumber,
  [names.frequencyFocus]: choices(propertiesPanelStrings.common['Frequency focus'].options, {
    allFrequency: texts.allFreq,
    highFrequency: texts.hiFreq,
    lowFrequency: texts.lowFreq,
    hiLowFrequency: texts.hiLowFreq,
    midFrequency: texts.midFreq,
  }),
}

/**
 * Both levelers use this, with the labels of `fenraVoiceLeveler`.
 */
const leveler = {
  [names.mode]: choices(propertiesPanelStrings[effects.fenraVoiceLeveler].Mode.options, {
    normal: texts.normal,
    tight: texts.tight,
  }),
}

/**
 * The options come in the order of the keys in this second argument, not in that of the labels.
 * `highPass` becomes the first option, with the engine's text as `value` and the label of the same
 * key.
 */
const bandTypes = choices(propertiesPanelStrings[effects.voiceEQ].type.options, {
  highPass: texts.highPass,
  lowShelf: texts.lowShelf,
  peak: texts.peak,
  highShelf: texts.highShelf,
  lowPass: texts.lowPass,
})
/**
 * Each band adds two entries: band 2 gives `frequency2` whole numbers and `type2` the list of
 * types. Gains get no entry, so asking for the options of "Gain 2" throws unless `isRequired` is
 * false.
 */
const equalizer = Object.fromEntries(
  eqBandIndices.flatMap(band => [
    [names[`frequency${band}`], wholeNumber],
    [names[`type${band}`], bandTypes],
  ]),
)

const deClipperTexts = propertiesPanelStrings[effects.deClipper]

/** Null for an effect that does with the common ones. */
const constantsByEffect: EffectTable<ConstantsByParameter | null> = {
  [effects.noiseRemover]: null,
  [effects.deEsser]: {
    [names.mode]: choices(propertiesPanelStrings[effects.deEsser].Mode.options, {
      narrow: texts.narrowMode,
      normal: texts.normalMode,
      broad: texts.broadMode,
    }),
  },
  [effects.voiceLeveler]: leveler,
  [effects.fenraVoiceLeveler]: leveler,
  [effects.reverbRemover]: null,
  [effects.plosiveRemover]: {
    [names.mode]: choices(propertiesPanelStrings[effects.plosiveRemover].Mode.options, {
      normal: texts.normalMode,
      extreme: texts.extremeMode,
    }),
  },
  [effects.deClipper]: {
    [names.processingType]: choices(deClipperTexts['Processing Type'].options, {
      type1: texts.type1,
      type2: texts.type2,
    }),
    [names.quality]: choices(deClipperTexts.Quality.options, {
      standard: texts.standardQuality,
      high: texts.highQuality,
    }),
  },
  [effects.voiceEQ]: equalizer,
  [effects.fenraEQ]: equalizer,
  [effects.dfnNoiseRemoval]: { [names.amount]: wholeNumber },
}

/** What the control of a parameter has to know: the effect's own, else the common one. */
export function getEffectConstant<Type extends keyof ParameterConstants>(
  effectId: string,
  parameterName: string,
  constantType: Type,
  isRequired?: true,
): NonNullable<ParameterConstants[Type]>
/**
 * With a plain boolean the result may be undefined, and the caller has to deal with that. The
 * overload above promises a value, since a missing one throws.
 */
export function getEffectConstant<Type extends keyof ParameterConstants>(
  effectId: string,
  parameterName: string,
  constantType: Type,
  isRequired: boolean,
): ParameterConstants[Type]
export function getEffectConstant(
  effectId: string,
  parameterName: string,
  constantType: keyof ParameterConstants,
  isRequired = true,
) {
  // The wider type lets any string be looked up, where `common` itself has only its own keys.
  const commonConstants: ConstantsByParameter = common
  // The fallback works per constant, not per parameter: an effect that gives a parameter only
  // `options` still gets a common `snapToWholeNumbers` for it. Effects with null and unknown ids
  // go straight to the common table.
  const constant =
    entryOf(constantsByEffect, effectId)?.[parameterName]?.[constantType] ??
    commonConstants[parameterName]?.[constantType]
  // Since `snapToWholeNumbers` is either true or missing, asking whether a control snaps needs
  // `isRequired` to be false, or every control with decimals would throw here.
  if (constant === undefined && isRequired) {
    throw new Error(`No constant defined for ${effectId}, ${parameterName}, ${constantType}`)
  }
  return constant
}
