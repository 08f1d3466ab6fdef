import { generateKeyPairSync, sign } from 'node:crypto';
import { PACKAGE_FORMAT } from '../parametre/packages/package-file.ts';
import { signingBytes } from '../parametre/packages/signed-document.ts';

const { publicKey, privateKey } = generateKeyPairSync('ed25519');

export const TEST_PACKAGE_KEY = publicKey.export({ type: 'spki', format: 'pem' }).toString();

/** A package file, or a document of another format, as the maker would sign it. */
export function signedDocument(
  content: unknown,
  kind: { format: string; version: number; signaturePrefix: string } = PACKAGE_FORMAT,
): string {
  const signature = sign(null, signingBytes(kind, content), privateKey).toString('base64');
  return JSON.stringify({ format: kind.format, version: kind.version, package: content, signature }, null, 2);
}

export const packageEntry = (fields: Record<string, string | null> = {}) => ({
  code: 'KV_ORANI',
  category: 'kurumlar_vergisi',
  name: 'Kurumlar vergisi oranı',
  valueType: 'oran',
  value: '0,27',
  validFrom: '2027-01-01',
  basis: 'KVK md. 32',
  officialSource: 'https://www.resmigazete.gov.tr/',
  ...fields,
});

export const packagePayload = (version: string, parameters = [packageEntry()]) => ({
  version,
  publishedAt: '2026-01-10T08:00:00Z',
  parameters,
  taxCalendar: [{ dueDate: '2028-01-28', title: 'KDV Beyannamesi', taxType: 'KDV' }],
});
