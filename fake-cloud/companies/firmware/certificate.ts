// A self-signed certificate for 127.0.0.1. Node can sign, but has no call that builds a certificate.
import { generateKeyPairSync, randomBytes, sign, X509Certificate } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'

export interface Certificate {
  /** What `NODE_EXTRA_CA_CERTS` must name for a client to trust the server. */
  readonly file: string
  readonly cert: string
  readonly key: string
}

/** One value in the DER encoding of ASN.1. */
function der(tag: number, ...parts: Uint8Array[]): Buffer {
  const content = Buffer.concat(parts)
  const { length } = content
  const size = length < 0x80 ? [length] : length < 0x100 ? [0x81, length] : [0x82, length >> 8, length & 0xff]
  return Buffer.concat([Buffer.from([tag, ...size]), content])
}

const sequence = (...parts: Uint8Array[]) => der(0x30, ...parts)
const objectId = (hex: string) => der(0x06, Buffer.from(hex, 'hex'))

const ECDSA_WITH_SHA256 = sequence(objectId('2a8648ce3d040302'))
const COMMON_NAME = objectId('550403')
const SUBJECT_ALT_NAME = objectId('551d11')

function createCertificate(): { cert: string; key: string } {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const version3 = der(0xa0, der(0x02, Buffer.of(2)))
  const serialNumber = der(0x02, Buffer.of(1), randomBytes(8))
  const name = sequence(der(0x31, sequence(COMMON_NAME, der(0x0c, Buffer.from('tessaLoom fake cloud')))))
  const validity = sequence(der(0x17, Buffer.from('200101000000Z')), der(0x17, Buffer.from('491231235959Z')))
  const loopbackAddress = sequence(SUBJECT_ALT_NAME, der(0x04, sequence(der(0x87, Buffer.of(127, 0, 0, 1)))))
  const subjectKey = publicKey.export({ type: 'spki', format: 'der' })
  const extensions = der(0xa3, sequence(loopbackAddress))
  const signed = sequence(version3, serialNumber, ECDSA_WITH_SHA256, name, validity, name, subjectKey, extensions)
  const certificate = sequence(signed, ECDSA_WITH_SHA256, der(0x03, Buffer.of(0), sign('sha256', signed, privateKey)))
  const key = privateKey.export({ type: 'pkcs8', format: 'pem' }).toString()
  return { cert: new X509Certificate(certificate).toString(), key }
}

/** It is kept with the backend's data, so a running application still trusts a backend that has restarted. */
export function loadCertificate(folder: string): Certificate {
  const file = path.join(folder, 'firmware-certificate.pem')
  const keyFile = path.join(folder, 'firmware-key.pem')
  if (!existsSync(file) || !existsSync(keyFile)) {
    const { cert, key } = createCertificate()
    writeFileSync(keyFile, key, { mode: 0o600 })
    writeFileSync(file, cert)
  }
  return { file, cert: readFileSync(file, 'utf8'), key: readFileSync(keyFile, 'utf8') }
}
