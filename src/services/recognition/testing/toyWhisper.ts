// A model in the layout of the hub's Whisper that hears nothing: it answers each token with a fixed next one.

import { constant, FLOAT, INPUT, INT64, OUTPUT, onnxFile, operation, port } from '../../testing/onnxFile'

/**
 * The files of a model that says `pieces`, each of which may occur only once. A last piece that has been there before
 * makes it repeat itself without end.
 */
export function createToyWhisper(pieces: readonly string[]): Record<string, Uint8Array> {
  const special = [
    'endoftext',
    'startoftranscript',
    'en',
    'fr',
    'transcribe',
    'nospeech',
    'notimestamps',
  ].map(name => `<|${name}|>`)
  const tokens = [...new Set(pieces), ...special]
  const count = tokens.length
  const idOf = (name: string) => tokens.indexOf(`<|${name}|>`)
  const end = idOf('endoftext')

  const scores = new Float32Array(count * count)
  for (let token = 0; token < count; token++) scores[token * count + end] = 10
  let previous = idOf('notimestamps')
  for (const next of pieces.map(piece => tokens.indexOf(piece))) {
    scores[previous * count + next] = 20
    previous = next
  }

  const json = (value: object) => Buffer.from(JSON.stringify(value))
  const hidden = ['batch', 80, 3000]
  return {
    'onnx/encoder_model.onnx': onnxFile(
      operation('Identity', ['input_features'], 'last_hidden_state'),
      port(INPUT, 'input_features', FLOAT, hidden),
      port(OUTPUT, 'last_hidden_state', FLOAT, hidden),
    ),
    'onnx/decoder_model_merged_q4.onnx': onnxFile(
      constant('scores', [count, count], scores),
      operation('Gather', ['scores', 'input_ids'], 'logits'),
      port(INPUT, 'input_ids', INT64, ['batch', 'length']),
      port(INPUT, 'encoder_hidden_states', FLOAT, hidden),
      port(OUTPUT, 'logits', FLOAT, ['batch', 'length', count]),
    ),
    'config.json': json({
      model_type: 'whisper',
      is_encoder_decoder: true,
      d_model: 8,
      encoder_layers: 0,
      decoder_layers: 0,
      encoder_attention_heads: 1,
      decoder_attention_heads: 1,
    }),
    'generation_config.json': json({
      decoder_start_token_id: idOf('startoftranscript'),
      eos_token_id: end,
      pad_token_id: end,
      no_timestamps_token_id: idOf('notimestamps'),
      is_multilingual: true,
      lang_to_id: { '<|en|>': idOf('en'), '<|fr|>': idOf('fr') },
      task_to_id: { transcribe: idOf('transcribe') },
    }),
    'preprocessor_config.json': json({
      feature_extractor_type: 'WhisperFeatureExtractor',
      feature_size: 80,
      hop_length: 160,
      n_fft: 400,
      n_samples: 480_000,
      nb_max_frames: 3000,
      sampling_rate: 16_000,
    }),
    'tokenizer_config.json': json({ tokenizer_class: 'WhisperTokenizer' }),
    'tokenizer.json': json({
      normalizer: null,
      post_processor: null,
      pre_tokenizer: { type: 'ByteLevel', add_prefix_space: false },
      decoder: { type: 'ByteLevel' },
      added_tokens: special.map(content => ({ id: tokens.indexOf(content), content, special: true })),
      model: {
        type: 'BPE',
        vocab: Object.fromEntries(tokens.map((token, id) => [token.replace(' ', 'Ġ'), id])),
        merges: [],
      },
    }),
  }
}
