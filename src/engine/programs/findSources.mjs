// Lets Node follow our imports, which name no file ending, when a thread or a process starts from the sources.
import { registerHooks } from 'node:module'

registerHooks({
  resolve(specifier, context, resolve) {
    const isOurs = specifier.startsWith('.') && context.parentURL?.endsWith('.ts')
    return resolve(isOurs && !/\.(m?js|ts|json)$/.test(specifier) ? `${specifier}.ts` : specifier, context)
  },
})
