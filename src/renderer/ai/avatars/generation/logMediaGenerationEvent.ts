/*
 * Reports one finished attempt at making avatar media to analytics, whatever its outcome, by
 * mapping the program's names to those of the event.
 */
import type { Seconds } from '../../../../engine/times'
import type { AvatarActor } from '../../../../protocols/avatars'
import { verbolo_analytics_default } from '../../../foundation/cloud/verboloAnalytics'

export type AvatarAction = 'generate' | 'regenerate'

export interface MediaGeneration {
  readonly actor: AvatarActor
  readonly action: AvatarAction
  readonly wordCount: number
  readonly letterCount: number
  /** A locale, such as "en-US". */
  readonly language: string
}

export function logMediaGenerationEvent(
  { actor, action, wordCount, letterCount, language }: MediaGeneration,
  status: 'completed' | 'failed' | 'rate limited' | 'canceled',
  seconds: Seconds,
): void {
  // A started second counts as a whole one: 12.1 seconds are reported as 13, while exactly 12 stay
  // 12.
  verbolo_analytics_default.avatarMediaGenerationCompleted({
    provider: actor.provider,
    format: ['video'],
    words: wordCount,
    chars: letterCount,
    'duration seconds': Math.ceil(seconds),
    language,
    action,
    status,
    persona: actor.name,
  })
}
