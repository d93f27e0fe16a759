import { expect, test, vi } from 'vitest'
import { fetchBytes } from './MediaTransport'

test('sound is fetched again when a change of the network has broken it off, but not when it is refused', async () => {
  const fetching = vi.spyOn(globalThis, 'fetch')
  fetching.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  fetching.mockResolvedValueOnce(new Response(new Uint8Array([1, 2])))
  expect((await fetchBytes('/sound')).byteLength).toBe(2)

  fetching.mockClear().mockResolvedValueOnce(new Response(null, { status: 404 }))
  await expect(fetchBytes('/gone')).rejects.toThrow('404')
  expect(fetching).toHaveBeenCalledOnce()
  fetching.mockRestore()
})
