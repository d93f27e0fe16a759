import type { Character } from './Character'

const shoulders = (color: string) =>
  `<path fill="${color}" d="M62 400c2-52 14-80 52-93l56-20q30 44 60 0l56 20c38 13 50 41 52 93z"/>`

const sleeves = (color: string) =>
  `<path stroke="${color}" stroke-width="3" d="M116 400q0-22-4-38M284 400q0-22 4-38"/>`

/** A shape of the left side, with its mirror image. */
const onBothSides = (shape: string) => `${shape}<g transform="matrix(-1 0 0 1 400 0)">${shape}</g>`

const curls = (color: string, places: readonly (readonly [x: number, y: number, radius: number])[]) =>
  onBothSides(places.map(([x, y, r]) => `<circle fill="${color}" cx="${x}" cy="${y}" r="${r}"/>`).join(''))

const nora: Character = {
  id: 'cartoon-nora',
  name: 'Cartoon Nora',
  gender: 'female',
  voice: { key: 'slt', pitch: 1.08 },
  colors: {
    halo: '#b9d3cf',
    skin: '#f6d0b4',
    shade: '#e5b293',
    lips: '#c4665f',
    brows: '#7a3d22',
    eyes: '#35524a',
  },
  hairBehind: `
    <path fill="#7a3d22" d="M200 58c-58 0-88 42-88 100 0 36-12 62-8 88 4 24 26 36 54 36h84c28 0 50-12 54-36
      4-26-8-52-8-88 0-58-30-100-88-100z"/>`,
  clothes: `
    <path fill="#fbf7f0" d="M168 290q32 42 64 0l16 110h-96z"/>
    ${onBothSides('<path fill="#2f7f79" d="M62 400c2-52 14-80 52-93l56-20c-2 42 6 80 14 113z"/>')}
    ${onBothSides('<path fill="#276b66" d="M170 287c-2 42 6 80 14 113h-10c-10-36-16-72-14-109z"/>')}
    ${sleeves('#276b66')}`,
  hair: `
    <path fill="#934b2a" d="M224 104c-16 26-54 42-88 50l-3 30c-26-62 6-122 68-122 64 0 90 62 66 122-2-34-18-64-43-80z"/>
    <path stroke="#ad6139" stroke-width="4" d="M146 118c12-24 32-36 58-38M242 88q16 12 22 32"/>`,
  accessories: onBothSides('<circle fill="#f2c14e" cx="132" cy="198" r="4.5"/>'),
}

const amara: Character = {
  id: 'cartoon-amara',
  name: 'Cartoon Amara',
  gender: 'female',
  voice: { key: 'slt', pitch: 0.94 },
  colors: {
    halo: '#cfc3dd',
    skin: '#a96c47',
    shade: '#8d5535',
    lips: '#6e2c2c',
    brows: '#2a1c1c',
    eyes: '#2a1c1c',
  },
  hairBehind: `
    <circle fill="#2a1c1c" cx="200" cy="146" r="88"/>
    ${curls('#2a1c1c', [
      [200, 66, 30],
      [162, 74, 30],
      [131, 98, 29],
      [116, 134, 28],
      [117, 172, 26],
      [134, 204, 24],
    ])}`,
  clothes: `
    ${shoulders('#e9a93a')}
    <path stroke="#cf8d22" stroke-width="7" d="M168 290q32 44 64 0"/>
    ${sleeves('#cf8d22')}`,
  hair: `
    <path stroke="#d9634c" stroke-width="13" d="M127 140c8-72 138-72 146 0"/>
    ${curls('#2a1c1c', [
      [200, 103, 14],
      [180, 106, 14],
      [161, 114, 14],
      [146, 128, 13],
      [137, 146, 10],
    ])}`,
  accessories: onBothSides('<circle stroke="#f6d06b" stroke-width="3" cx="131" cy="207" r="10"/>'),
}

const theo: Character = {
  id: 'cartoon-theo',
  name: 'Cartoon Theo',
  gender: 'male',
  voice: { key: 'rms', pitch: 1 },
  colors: {
    halo: '#bccbe0',
    skin: '#e6b48a',
    shade: '#cf976b',
    lips: '#a2573f',
    brows: '#2d2a32',
    eyes: '#3a2a22',
  },
  hairBehind: '',
  clothes: `
    ${shoulders('#4673b0')}
    <path stroke="#385e94" stroke-width="3" d="M200 312v88"/>
    ${onBothSides('<path fill="#dfe9f6" d="M171 278l29 32-22 22-20-40z"/>')}
    <circle fill="#dfe9f6" cx="208" cy="346" r="3"/><circle fill="#dfe9f6" cx="208" cy="378" r="3"/>
    ${sleeves('#385e94')}`,
  hair: `
    <path fill="#2d2a32" d="M134 172c-14-32-14-66 10-80 6-22 36-34 66-30 16 2 30 0 40-6 4 10 4 20 0 28 30 14 30 54 16 88
      h-4c0-22-4-40-14-54-26 12-66 12-94 0-10 14-16 32-16 54z"/>
    <path stroke="#47434f" stroke-width="4" d="M162 98c12-14 32-18 54-16"/>`,
  accessories: '',
}

const walter: Character = {
  id: 'cartoon-walter',
  name: 'Cartoon Walter',
  gender: 'male',
  voice: { key: 'awb', pitch: 0.94 },
  colors: {
    halo: '#dfcfb4',
    skin: '#f1c4a5',
    shade: '#dda684',
    lips: '#a85f52',
    brows: '#8a8c93',
    eyes: '#3b4f68',
  },
  hairBehind: '',
  clothes: `
    ${shoulders('#8a3f47')}
    <path fill="#f7f4ee" d="M166 288q34 26 68 0l-34 68z"/>
    <path fill="#33445c" d="M192 306h16l-3 12 6 18-11 20-11-20 6-18z"/>
    ${onBothSides('<path fill="#fff" d="M171 278l29 26-18 18-20-32z"/>')}
    <path stroke="#72323a" stroke-width="8" d="M160 295l40 62 40-62"/>
    ${sleeves('#72323a')}`,
  hair: `
    <path fill="#b4b6bc" d="M134 176c-2 62 24 92 66 92s68-30 66-92c-4 18-12 30-24 34-10-8-26-10-42-7-16-3-32-1-42 7
      -12-4-20-16-24-34z"/>
    <path fill="#f1c4a5" d="M172 220c14-8 42-8 56 0 2 18-12 30-28 30s-30-12-28-30z"/>
    <path fill="#a2a4ab" d="M133 176c-12-30-12-58 4-74 10-22 36-32 63-32s53 10 63 32c16 16 16 44 4 74h-4c0-26-4-46-16-64
      -10-6-28-2-47-2s-37-4-47 2c-12 18-16 38-16 64z"/>
    <path stroke="#c3c5ca" stroke-width="4" d="M162 94c16-12 44-14 66-6"/>`,
  accessories: `
    <g stroke="#4a3a33" stroke-width="3.5">
      ${onBothSides('<rect x="151" y="153" width="42" height="33" rx="13"/><path d="M151 165l-16-3"/>')}
      <path d="M193 166q7-5 14 0"/>
    </g>`,
}

export const characters: readonly Character[] = [amara, nora, theo, walter]
