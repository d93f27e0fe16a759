#!/usr/bin/env bash
# Fetches the real speech model as a user does, has the open Verbolo transcribe a recording by command line, and counts
# the words that are missing or made up. VERBOLO_TEST_MODELS names a folder of models, else one beside this checkout is
# looked for. Its `serve.mjs` stands in for the hub, and the folder `speech` next to it has recordings with their texts.
set -eu
cd "$(dirname "$0")/../.."

models=${VERBOLO_TEST_MODELS:-../shared/models}
recordings=$models/../speech
if [ ! -e "$models/serve.mjs" ] || [ ! -e "$recordings/jfk.flac" ]; then
  echo 'Skipped: recognition by the real speech model, which is not on this computer.'
  exit 0
fi

work=$(mktemp -d)
node "$models/serve.mjs" 0 >"$work/address" &
hub=$!
trap 'kill $hub 2>/dev/null; rm -rf "$work"' EXIT
until [ -s "$work/address" ]; do
  kill -0 $hub
  sleep 0.1
done
HF_ENDPOINT=$(cat "$work/address") NO_PROXY=127.0.0.1 no_proxy=127.0.0.1 VERBOLO_VOICE_MODEL=none npm run --silent models

names=(jfk libritts_207_131203_000011_000000 LJ001-0009)
inputs=()
for name in "${names[@]}"; do
  inputs+=(-i "$recordings/$name.flac")
  cat "$recordings/$name.txt" >>"$work/right.txt"
  echo >>"$work/right.txt"
done
ffmpeg -v error "${inputs[@]}" -filter_complex "concat=n=${#names[@]}:v=0:a=1" "$work/talk.wav"
npm start --silent -- --new-project --import-audio --source "$work/talk.wav" \
  --export-transcript --file-path "$work/heard.json"

node - "$work" <<'SCRIPT'
const { readFileSync } = require('node:fs')
const [read, wordsOf] = [
  name => readFileSync(`${process.argv[2]}/${name}`, 'utf8'),
  text => text.toLowerCase().match(/[a-z']+/g) ?? [],
]
const right = wordsOf(read('right.txt'))
const heard = wordsOf(JSON.parse(read('heard.json')).text)
const without = (words, others) => {
  const left = [...others]
  return words.filter(word => !left.includes(word) || !left.splice(left.indexOf(word), 1))
}
const [missing, invented] = [without(right, heard), without(heard, right)]
console.log(`Of ${right.length} words, the speech model missed [${missing}] and made up [${invented}].`)
if (missing.length > 3 || invented.length > 3) process.exit(1)
SCRIPT
