import { type OpenLine, PluginFeed } from './PluginFeed'

/** Those of a player. */
export class PluginFeeds {
  private readonly feeds = new Map<string, PluginFeed>()

  /** The one of that name, while a stream plays through it. */
  open(name: string, openLine: OpenLine): PluginFeed {
    const known = this.feeds.get(name)
    if (known && !known.hasEnded) return known
    const feed = new PluginFeed(openLine)
    this.feeds.set(name, feed)
    return feed
  }
}
