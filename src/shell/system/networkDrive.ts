import { statfs } from 'node:fs/promises'

/** As Linux numbers its file systems. FUSE holds most of the others, and some drives that aren't in the network. */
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
  return Object.values(networkFileSystems).includes((await statfs(path)).type)
}
