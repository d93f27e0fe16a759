/** What sets one cartoon apart from the others. The drawn parts are SVG, on a square of 400 units. */
export interface Character {
  /** Projects store it. */
  readonly id: string
  readonly name: string
  readonly gender: 'female' | 'male'
  /** Who speaks the preview: one of Flite's voices. */
  readonly voice: { readonly key: string; readonly pitch: number }
  readonly colors: Readonly<Record<'halo' | 'skin' | 'shade' | 'lips' | 'brows' | 'eyes', string>>
  readonly hairBehind: string
  /** Over the neck. */
  readonly clothes: string
  /** Over the face, and under the mouth. */
  readonly hair: string
  readonly accessories: string
}
