const defaultIdleMilliseconds = 5 * 60_000

/** Something large, such as a model: loaded when first needed, and let go when nobody has used it for a while. */
export class OnDemand<Thing> {
  private readonly load: () => Promise<Thing>
  private readonly unload: (thing: Thing) => unknown
  private idleMilliseconds: number
  private loaded: Promise<Thing> | undefined
  private userCount = 0
  private idleTimer: NodeJS.Timeout | undefined

  constructor(
    load: () => Promise<Thing>,
    unload: (thing: Thing) => unknown,
    idleMilliseconds = defaultIdleMilliseconds,
  ) {
    this.load = load
    this.unload = unload
    this.idleMilliseconds = idleMilliseconds
  }

  /** It stays while the work runs. A load that has failed is tried again by the next use. */
  async use<Outcome>(work: (thing: Thing) => Outcome | Promise<Outcome>): Promise<Outcome> {
    clearTimeout(this.idleTimer)
    this.userCount++
    try {
      return await work(await this.get())
    } finally {
      if (--this.userCount === 0)
        this.idleTimer = setTimeout(() => this.letGo(), this.idleMilliseconds).unref()
    }
  }

  /** For one that nobody will use any more: it goes as soon as all who use it now have finished. */
  retire(): void {
    this.idleMilliseconds = 0
    if (this.userCount === 0) void this.letGo()
  }

  /** Also for one that has broken: the next use loads another. */
  async letGo(): Promise<void> {
    const { loaded } = this
    this.loaded = undefined
    clearTimeout(this.idleTimer)
    await loaded?.then(this.unload, () => {}).catch(error => console.error('Unable to unload', error))
  }

  private get(): Promise<Thing> {
    if (this.loaded) return this.loaded
    const loading = this.load()
    loading.catch(() => {
      if (this.loaded === loading) this.loaded = undefined
    })
    this.loaded = loading
    return loading
  }
}
