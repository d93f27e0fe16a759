import { type AcousticModel, CURVES } from '../model/AcousticModel'
import { CEPSTRUM_LENGTH } from '../sound/cepstra'
import { STREAMS } from '../sound/features'

/** Only the curves that fit a frame best add anything to a mixture. */
const BEST_CURVES = 4
/** How far one phone can fall behind the best in one stream and frame, so that a click doesn't decide the search. */
const GREATEST_LAG = 9.8
const weightOfByte = Float64Array.from({ length: 256 }, (_, byte) => 1.0001 ** (-1024 * byte))

/** Tells how well senones fit a frame. Nearly all of the aligner's time is spent here, so nothing is done twice. */
export class SenoneScorer {
  private readonly model: AcousticModel
  private frame = 0
  private features: Float32Array = new Float32Array()
  private readonly frameOfPhone: Int32Array
  private readonly frameOfSenone: Int32Array
  private readonly senoneScores: Float64Array
  /** By phone and stream: the logarithm of the best curve's fit, which curves are best, and their fit beside that. */
  private readonly bestFit: Float64Array
  private readonly bestCurves: Int32Array
  private readonly shares: Float64Array
  private readonly bestFitOfStream = new Float64Array(STREAMS)

  constructor(model: AcousticModel) {
    const { names, senoneCount } = model.phones
    this.model = model
    this.frameOfPhone = new Int32Array(names.length)
    this.frameOfSenone = new Int32Array(senoneCount)
    this.senoneScores = new Float64Array(senoneCount)
    this.bestFit = new Float64Array(names.length * STREAMS)
    this.bestCurves = new Int32Array(names.length * STREAMS * BEST_CURVES)
    this.shares = new Float64Array(names.length * STREAMS * BEST_CURVES)
  }

  beginFrame(features: Float32Array): void {
    this.frame++
    this.features = features
    this.bestFitOfStream.fill(-Infinity)
  }

  /** For all phones that are in question, before the frame's first score. */
  prepare(phone: number): void {
    if (this.frameOfPhone[phone] === this.frame) return
    this.frameOfPhone[phone] = this.frame
    for (let stream = 0; stream < STREAMS; stream++) this.findBestCurves(phone * STREAMS + stream, stream)
  }

  /** A logarithm, which means something only beside the others of its frame. */
  score(senone: number, phone: number): number {
    if (this.frameOfSenone[senone] === this.frame) return this.senoneScores[senone]
    const { mixtureWeights, phones } = this.model
    let lag = 0
    let product = 1
    for (let stream = 0; stream < STREAMS; stream++) {
      const set = phone * STREAMS + stream
      let mixture = 0
      for (let rank = set * BEST_CURVES; rank < (set + 1) * BEST_CURVES; rank++) {
        const weight = mixtureWeights[(stream * CURVES + this.bestCurves[rank]) * phones.senoneCount + senone]
        mixture += this.shares[rank] * weightOfByte[weight]
      }
      product *= mixture
      lag += Math.min(GREATEST_LAG, this.bestFitOfStream[stream] - this.bestFit[set])
    }
    this.frameOfSenone[senone] = this.frame
    this.senoneScores[senone] = Math.log(product) - lag
    return this.senoneScores[senone]
  }

  private findBestCurves(set: number, stream: number): void {
    const { means, narrowness, heights } = this.model
    const { features, bestCurves, shares: fits } = this
    const first = set * BEST_CURVES
    const last = first + BEST_CURVES - 1
    const firstFeature = stream * CEPSTRUM_LENGTH
    fits.fill(-Infinity, first, last + 1)
    for (let curve = 0; curve < CURVES; curve++) {
      const firstMean = (set * CURVES + curve) * CEPSTRUM_LENGTH
      let fit = heights[set * CURVES + curve]
      for (let i = 0; i < CEPSTRUM_LENGTH; i++) {
        const distance = features[firstFeature + i] - means[firstMean + i]
        fit -= distance * distance * narrowness[firstMean + i]
      }
      if (fit <= fits[last]) continue
      let rank = last
      for (; rank > first && fits[rank - 1] < fit; rank--) {
        fits[rank] = fits[rank - 1]
        bestCurves[rank] = bestCurves[rank - 1]
      }
      fits[rank] = fit
      bestCurves[rank] = curve
    }
    const best = fits[first]
    this.bestFit[set] = best
    this.bestFitOfStream[stream] = Math.max(this.bestFitOfStream[stream], best)
    for (let rank = first; rank <= last; rank++) fits[rank] = Math.exp(fits[rank] - best)
  }
}
