import { existsSync } from 'node:fs'
import { isAbsolute, join } from 'node:path'
import {
  AutoFeatureExtractor,
  AutoTokenizer,
  type FeatureExtractor,
  type PreTrainedModel,
  type PreTrainedTokenizer,
  type Tensor,
  WhisperForConditionalGeneration,
} from '@huggingface/transformers'
import { SPEECH_RATE } from '../../../engine/alignment/sound/SpeechSound'

/** Nobody speaks that fast: a text that gets this long is a phrase that repeats without end. */
const mostTokensIn = (seconds: number) => Math.ceil(24 + 14 * seconds)

/** The model itself. It blocks the thread that it runs on. */
export class Whisper {
  private readonly model: PreTrainedModel
  private readonly tokenizer: PreTrainedTokenizer
  private readonly extractFeatures: FeatureExtractor

  /** From a folder, or by its name from the hub. */
  static async load(source: string): Promise<Whisper> {
    const isSqueezed = !isAbsolute(source) || existsSync(join(source, 'onnx', 'decoder_model_merged_q4.onnx'))
    // The encoder loses too much when it is squeezed.
    const dtype = { encoder_model: 'fp32', decoder_model_merged: isSqueezed ? 'q4' : 'fp32' } as const
    const extractFeatures = await AutoFeatureExtractor.from_pretrained(source)
    const tokenizer = await AutoTokenizer.from_pretrained(source)
    const model = await WhisperForConditionalGeneration.from_pretrained(source, { dtype })
    // The library takes this file as optional, but without it the language can't be chosen.
    if (!model.generation_config) throw new Error('generation_config.json is missing')
    return new Whisper(model, tokenizer, extractFeatures)
  }

  private constructor(
    model: PreTrainedModel,
    tokenizer: PreTrainedTokenizer,
    extractFeatures: FeatureExtractor,
  ) {
    this.model = model
    this.tokenizer = tokenizer
    this.extractFeatures = extractFeatures
  }

  async transcribe(samples: Int16Array, language: string): Promise<string> {
    const { is_multilingual: isMultilingual } = this.model.generation_config as { is_multilingual?: boolean }
    if (!isMultilingual && language !== 'en') throw new Error('The chosen speech model knows only English.')
    const features = await this.extractFeatures(Float32Array.from(samples, sample => sample / 2 ** 15))
    const mostTokens = mostTokensIn(samples.length / SPEECH_RATE)
    const generate = async (options?: object) => {
      const task = isMultilingual && { language, task: 'transcribe' }
      const tokens = await this.model.generate({
        ...features,
        ...task,
        max_new_tokens: mostTokens,
        ...options,
      })
      return (tokens as Tensor).tolist()[0] as bigint[]
    }
    let tokens = await generate()
    // Not from the start, because people do repeat themselves. Cutting the text would lose what is said afterwards.
    if (tokens.length >= mostTokens) tokens = await generate({ no_repeat_ngram_size: 3 })
    return this.tokenizer.decode(tokens, { skip_special_tokens: true })
  }

  async dispose(): Promise<void> {
    await this.model.dispose()
  }
}
