import type { PluginHost } from '../plugins/PluginHost'
import type { MediaTransport } from './MediaTransport'

/** Plug-ins that the media host runs for this page. */
export const createHostedPlugins = (transport: MediaTransport): PluginHost => ({
  add: path => transport.ask('addPlugin', path),
  run(order, onReport) {
    const { key } = order
    const warn = (error: unknown) => console.warn(`A plug-in can't be reached: ${error}`)
    let isStopped = false
    const watch = async () => {
      await transport.ask('startPlugin', order)
      while (!isStopped) {
        const report = await transport.ask('watchPlugin', key)
        if (!report || isStopped) return
        onReport(report)
      }
    }
    watch().catch(warn)
    return {
      setState: state => void transport.ask('setPluginState', key, state).catch(warn),
      toggleWindow: () => void transport.ask('togglePluginWindow', key).catch(warn),
      stop() {
        isStopped = true
        transport.ask('stopPlugin', key).catch(warn)
      },
    }
  },
})
