import type { Ffmpeg } from '../node/Ffmpeg'
import type { Size } from '../pictures/placePicture'
import type { Seconds } from '../times'

const BITS = 16

/** The first frame of each second flashes, and a beep lasts as long as it does. */
export const FILM_RATE = 30

/** Pictures that show their own number as a row of bars in their upper half. The lower half flashes. */
export function numberedPictures(seconds: Seconds, { width, height }: Size): string {
  const light = `if(lt(Y,2),mod(floor(N/pow(2,floor(X/2))),2),not(mod(N,${FILM_RATE})))`
  const bars = `color=s=${2 * BITS}x4:r=${FILM_RATE}:d=${seconds},format=gray,geq=lum='255*${light}'`
  return `${bars},scale=${width}:${height}:flags=neighbor,setsar=1`
}

export const beeps = (seconds: Seconds) =>
  `aevalsrc='0.5*sin(2*PI*1000*t)*lt(mod(t,1),1/${FILM_RATE})':s=8000:d=${seconds}`

/** `output` are the arguments that end with the file. */
export function writeNumberedFilm(
  ffmpeg: Ffmpeg,
  seconds: Seconds,
  size: Size,
  output: string[],
): Promise<string> {
  const inputs = [numberedPictures(seconds, size), beeps(seconds)].flatMap(graph => [
    '-f',
    'lavfi',
    '-i',
    graph,
  ])
  return ffmpeg.run([...inputs, '-pix_fmt', 'yuv420p', ...output])
}

/** Of a frame with four bytes to a pixel. */
export function readFrame(pixels: ArrayLike<number>, { width, height }: Size) {
  const isLight = (x: number, y: number) =>
    pixels[4 * (Math.floor(y * height) * width + Math.floor(x * width)) + 1] > 128
  let number = 0
  for (let bit = 0; bit < BITS; bit++) if (isLight((bit + 0.5) / BITS, 0.25)) number += 2 ** bit
  return { number, flashes: isLight(0.5, 0.75) }
}
