import type { Answer, Service } from '../../../services/frame/Service'
import { generativeAudioService } from '../../../services/generativeAudio/generativeAudioService'
import { services as allServices } from '../../../services/services'
import { startTestServices } from '../../../services/testing/startTestServices'
import { signInTo } from '../../foundation/cloud/testing/signInTo'
import { installMp3Decoder } from './installMp3Decoder'

/** The real services, signed in to, of which the one for voices can be made to misbehave. Needs `installNodeTestShim`. */
export async function startVoiceServices() {
  let standIn: Answer | undefined
  const replaceable: Service = (routes, context) => {
    const adderFor =
      (method: 'get' | 'post' | 'delete'): typeof routes.get =>
      (path, answer, options) =>
        routes[method](path, call => (standIn ?? answer)(call), options)
    const adders = { get: adderFor('get'), post: adderFor('post'), delete: adderFor('delete') }
    generativeAudioService({ ...routes, ...adders }, context)
  }
  const services = await startTestServices(
    allServices.map(service => (service === generativeAudioService ? replaceable : service)),
  )
  await signInTo(services)
  installMp3Decoder()
  return {
    ...services,
    /** Every request for speech, voices or clones; without an answer, the real service is back. */
    answerWith(answer?: Answer) {
      standIn = answer
    },
  }
}
