import { stat, statfs } from 'node:fs/promises'

/** As Linux numbers its file systems. FUSE holds most of the others. */
const networkFileSystems = {
  nfs: 0x6969,
  smb: 0xfe534d42,
  cifs: 0xff534d42,
  fuse: 0x65735546,
  '9p': 0x01021997,
  afs: 0x5346414f,
  ceph: 0x00c36400,
}

/** Whether other computers may be using it at the same time. */
export async function isOnNetworkDrive(path: string): Promise<boolean> {
  const [{ type }, { dev }] = await Promise.all([statfs(path), stat(path)])
  // FUSE also serves disks of this computer, such as those of Windows. Only these have the number of a device.
  const isDisk = ((dev >> 8) & 0xfff) > 0
  return !isDisk && Object.values(networkFileSystems).includes(type)
}
