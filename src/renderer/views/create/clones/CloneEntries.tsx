/*
 * Draws the clones that aren't finished yet as entries of the voice list, followed by a spinner,
 * an invitation to make a new clone, or a load failure. The clones and their loading state come
 * from the clone flow, while the finished voices come from the provider's catalog and are only
 * counted here. Both kinds of entry lead to `startCreation`: a failed clone passes itself, the
 * invitation passes null.
 */
import { RainbowSpinner } from '../../../chrome/progress/RainbowSpinner'
import { maxVoiceClonesPerUser } from '../../../foundation/constants'
import { ttsVoiceItemDimensions } from '../../../foundation/screen/interfaceConstants'
import sharedStyles from '../../../resources/sharedStyles.module.css'
import { strings } from '../../../resources/strings'
import { Spinner } from '../../../stylekit/Spinner'
import type { VoiceCatalog } from '../../../voice/catalog/useVoiceCatalog'
import styles from './CloneEntries.module.css'
import { UserAvatar, VoiceCloneIcon } from './cloneStepParts'
import type { CloneFlow } from './useCloneFlow'

const texts = strings.generateAudio.voiceCloning
/**
 * Spread into both kinds of button, so that they have the same height and focus outline.
 */
const entry = {
  className: `${styles.entry} ${sharedStyles.keyboardFocusOutlineStyling}`,
  style: { height: ttsVoiceItemDimensions.heightPx },
}

interface CloneEntriesProps {
  clones: CloneFlow
  provider: VoiceCatalog['elevenlabs']
  isFiltering: boolean
}

/** What follows the finished clones in the voice list: the unfinished ones, and the invitation to make another. */
export function CloneEntries({ clones, provider, isFiltering }: CloneEntriesProps) {
  const { pendingClones, loadState, loadError, startCreation } = clones
  // Unfinished and failed clones take up a place as well: two finished voices and one failed clone
  // make three.
  const count = provider.voices.filter(({ kind }) => kind === 'clone').length + pendingClones.length
  // Unless both sources have answered without an error, the count may be too low, and the
  // invitation could appear although the limit is reached.
  const isCountKnown = loadState === 'loaded' && !loadError && !provider.error
  return (
    <>
      {pendingClones.map(clone => (
        <PendingCloneVoiceItem
          key={clone.createId}
          {...clone}
          onOpenFailedClone={() => startCreation(clone)}
        />
      ))}
      {loadState === 'loading' && <Spinner themeName="dusk" />}
      {isCountKnown && !isFiltering && count < maxVoiceClonesPerUser && (
        <EmptyVoiceCloneItem onCreateVoice={() => startCreation(null)} />
      )}
      {loadError && (
        <div className={styles.failure} role="alert">
          {strings.generateAudio.errors.cloneLoadFailure}
        </div>
      )}
    </>
  )
}

interface PendingCloneProps {
  name: string
  status: string
  onOpenFailedClone(): void
}

function PendingCloneVoiceItem({ name, status, onOpenFailedClone }: PendingCloneProps) {
  // Any other status is drawn as a failure. Only then can the entry be clicked, because a clone in
  // the making has nothing to open.
  const isCreating = status === 'creating'
  // Both texts are functions of the name. The label replaces the button's content for screen
  // readers, so it has to carry name and status together.
  const describe = isCreating ? texts.creatingVoiceCloneAccessibility : texts.errorVoiceCloneAccessibility
  return (
    <button
      type="button"
      {...entry}
      disabled={isCreating}
      aria-busy={isCreating}
      aria-label={describe(name)}
      onClick={onOpenFailedClone}
    >
      <span className={styles.avatar}>
        <UserAvatar size="mediumLarge40" />
        {isCreating && (
          <span className={styles.badge} role="progressbar" aria-label={texts.creatingVoiceClone}>
            <RainbowSpinner size={16} />
          </span>
        )}
      </span>
      <span className={styles.lines}>
        <span className={styles.name}>{name}</span>
        {isCreating ? (
          texts.creatingVoiceClone
        ) : (
          <span className={styles.failure}>{texts.errorVoiceClone}</span>
        )}
      </span>
    </button>
  )
}

/**
 * Doesn't check the limit itself; `CloneEntries` leaves it out when no further clone may be made,
 * or while the list is being filtered.
 */
const EmptyVoiceCloneItem = ({ onCreateVoice }: { onCreateVoice(): void }) => (
  <button
    type="button"
    {...entry}
    data-invitation={true}
    aria-label={texts.emptyVoiceCloneAccessibility}
    onClick={onCreateVoice}
  >
    <VoiceCloneIcon />
    <span className={styles.lines}>
      <span className={styles.name}>{texts.emptyVoiceCloneHeading}</span>
      {texts.emptyVoiceCloneText}
    </span>
  </button>
)
