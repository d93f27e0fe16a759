import type { AcousticModel } from '../model/AcousticModel'
import type { Label } from './phoneGraph'
import { SenoneScorer } from './SenoneScorer'
import type { State, StateGraph } from './stateGraph'

/** In frames. */
export interface LabelledFrames {
  readonly label: Label
  readonly start: number
  readonly end: number
}

/** A path remembers only where its labels began, so a long sound needs no more memory than its words. */
interface Trail {
  readonly label: Label
  readonly start: number
  readonly before: Trail | undefined
}

/** The best path that is in this state by now. */
interface Path {
  readonly state: State
  score: number
  trail: Trail | undefined
}

/** Paths that are further behind the best one are given up. The wide beam is slow, and seldom needed. */
const BEAM = 400
const WIDE_BEAM = 2400
/** Above this the beam narrows. With a text that was never said all paths are alike, and would take minutes. */
const MOST_PATHS = 2000
/** In each frame. With a lower one, words that were heard well would lose their sound to it. */
const COST_OF_ANY_SPEECH = 4

/** A Viterbi search. Undefined when there are too few frames for all the phones. */
export function findBestPath(
  model: AcousticModel,
  graph: StateGraph,
  frames: readonly Float32Array[],
): LabelledFrames[] | undefined {
  if (!graph.starts.some(state => state.framesToEnd < frames.length)) return undefined
  let outcome = search(model, graph, frames, BEAM)
  if (outcome.lostByHurrying > BEAM) outcome = search(model, graph, frames, WIDE_BEAM)

  const labelled: LabelledFrames[] = []
  for (let { trail } = outcome, end = frames.length; trail; end = trail.start, trail = trail.before) {
    labelled.push({ label: trail.label, start: trail.start, end })
  }
  return labelled.reverse()
}

function search(model: AcousticModel, graph: StateGraph, frames: readonly Float32Array[], widest: number) {
  const scorer = new SenoneScorer(model)
  const pathInState = new Array<Path | undefined>(graph.size).fill(undefined)
  let paths: Path[] = []
  let candidates: Path[] = []
  let beam = widest
  let framesLeft = frames.length
  /** Grows when the best paths have to be given up for being late: the beam has then lost the true one. */
  let lostByHurrying = 0

  for (const [frame, features] of frames.entries()) {
    framesLeft--
    candidates = []
    if (frame === 0) for (const state of graph.starts) offer(state, state.entryCost, undefined)
    for (const { state, score, trail } of paths) {
      offer(state, score + state.stay, trail)
      for (const next of state.next) offer(next, score + state.leave + next.entryCost, trail)
    }

    scorer.beginFrame(features)
    for (const { state } of candidates) scorer.prepare(state.phone)
    let bestSpeech = -Infinity
    for (const { state } of candidates) {
      if (state.kind === 'speech') bestSpeech = Math.max(bestSpeech, scorer.score(state.senone, state.phone))
    }
    let best = -Infinity
    let bestInTime = -Infinity
    for (const path of candidates) {
      const { state } = path
      pathInState[state.index] = undefined
      path.score +=
        state.kind === 'any speech'
          ? bestSpeech - COST_OF_ANY_SPEECH
          : scorer.score(state.senone, state.phone)
      best = Math.max(best, path.score)
      if (isInTime(state)) bestInTime = Math.max(bestInTime, path.score)
    }
    lostByHurrying += best - bestInTime

    paths = candidates.filter(({ state, score }) => score > bestInTime - beam && isInTime(state))
    beam = paths.length > MOST_PATHS ? 0.95 * beam : Math.min(widest, 1.05 * beam)
    for (const path of paths) {
      const { label } = path.state
      if (path.trail?.label !== label) path.trail = { label, start: frame, before: path.trail }
    }
  }
  const { trail } = paths.reduce((best, path) => (path.score > best.score ? path : best))
  return { trail, lostByHurrying }

  /** Keeping only these makes sure that the last word is reached. */
  function isInTime(state: State) {
    return state.framesToEnd <= framesLeft
  }

  function offer(state: State, score: number, trail: Trail | undefined) {
    const rival = pathInState[state.index]
    if (!rival) {
      const path = { state, score, trail }
      pathInState[state.index] = path
      candidates.push(path)
    } else if (score > rival.score) {
      rival.score = score
      rival.trail = trail
    }
  }
}
