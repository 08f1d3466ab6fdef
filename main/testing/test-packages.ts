/*
 * Makes signed package files, and the contents to put in them, for tests of the package reader.
 * The exported key and `signedDocument` come from one signer made when the module loads, so they
 * match; a further `packageSigner()` has another key, and its documents don't verify against
 * `TEST_PACKAGE_KEY`.
 */
import { generateKeyPairSync, sign } from 'node:crypto';
import { PACKAGE_FORMAT } from '../parametre/packages/package-file.ts';
import { signingBytes } from '../parametre/packages/signed-document.ts';

interface DocumentKind {
  format: string;
  version: number;
  signaturePrefix: string;
}

/** Signs as the maker would, with a key of its own. */
export function packageSigner() {
  const { publicKey, privateKey } = generateKeyPairSync('ed25519');
  return {
    publicKeyPem: publicKey.export({ type: 'spki', format: 'pem' }).toString(),
    /** A package file, or a document of another kind. */
    document(content: unknown, kind: DocumentKind = PACKAGE_FORMAT, indent = 2): string {
      const { format, version } = kind;
      // Ed25519 takes no separate digest, hence the null. The signature covers what `signingBytes`
      // makes of the kind and content, not the file's text, so `indent` doesn't change it.
      const signature = sign(null, signingBytes(kind, content), privateKey).toString('base64');
      return JSON.stringify({ format, version, package: content, signature }, null, indent);
    },
  };
}

const signer = packageSigner();
export const TEST_PACKAGE_KEY = signer.publicKeyPem;
export const signedDocument = signer.document;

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
