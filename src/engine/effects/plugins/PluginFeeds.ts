import { type OpenLine, PluginFeed } from './PluginFeed'

/** Those of a player. */
export class PluginFeeds {
  private readonly feeds = new Map<string, PluginFeed>()

  /** The same for all streams that play through a plug-in at a time, unless one starts afresh: the others lose it. */
  open(name: string, openLine: OpenLine, startsAfresh = false): PluginFeed {
    for (const [other, { hasEnded }] of this.feeds) if (hasEnded) this.feeds.delete(other)
    const shared = startsAfresh ? undefined : this.feeds.get(name)
    const feed = shared ?? new PluginFeed(openLine)
    this.feeds.set(name, feed)
    return feed
  }
}
