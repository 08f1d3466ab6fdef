import { sign } from 'node:crypto';
import { basename } from 'node:path';
import { stringify } from 'yaml';
import {
  hashInstaller,
  RELEASE_SIGNATURE,
  releaseSigningBytes,
  verifyReleaseInfo,
} from '#main/yonetim/updates/release-check.ts';

export interface ReleaseKey {
  /** Signs the release (PEM). */
  privateKey: string;
  /** What the program was built with; whatever it refuses would reach nobody. */
  publicKey?: string;
}

/** What the update feed publishes of an installer; a program installs only what is signed. */
export async function releaseRecord(installer: string, version: string, key?: ReleaseKey): Promise<string> {
  const fileName = basename(installer);
  const { sha512, size } = await hashInstaller(installer);
  const record = {
    version,
    path: fileName,
    sha512,
    files: [{ url: fileName, sha512, size }],
    releaseDate: new Date().toISOString(),
  };
  if (!key) return stringify(record);
  const signature = sign(null, releaseSigningBytes({ version, fileName, sha512, size }), key.privateKey);
  const signed = {
    ...record,
    [RELEASE_SIGNATURE.field]: RELEASE_SIGNATURE.prefix + signature.toString('base64'),
  };
  const check = verifyReleaseInfo(signed, { publicKey: key.publicKey });
  if (!check.ok) throw new Error(check.problem);
  return stringify(signed, { lineWidth: 0 });
}
