import { type OpenLine, PluginFeed } from './PluginFeed'

/** Those of a player. */
export class PluginFeeds {
  private readonly feeds = new Map<string, PluginFeed>()

  /** The same for all streams that play through a plug-in at a time. */
  open(name: string, openLine: OpenLine): PluginFeed {
    for (const [other, { hasEnded }] of this.feeds) if (hasEnded) this.feeds.delete(other)
    const feed = this.feeds.get(name) ?? new PluginFeed(openLine)
    this.feeds.set(name, feed)
    return feed
  }
}
