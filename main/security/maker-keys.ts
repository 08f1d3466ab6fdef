import { verify } from 'node:crypto';

/**
 * Whose word the program takes for what (Ed25519, PEM): nobody's, unless its maker names the key when he builds it.
 * The build writes the values in place of the variables, so that no user of the finished program can name others.
 */
export const MAKER_KEYS = {
  /** New versions of the program. */
  yayin: process.env.ZEVRA_YAYIN_ANAHTARI ?? '',
  /** Approvals of a password reset. */
  sifirlama: process.env.ZEVRA_SIFIRLAMA_ANAHTARI ?? '',
  /** Packages of legal parameters, and the feed that announces them. */
  paket: process.env.ZEVRA_PAKET_ANAHTARI ?? '',
  besleme: process.env.ZEVRA_PAKET_ANAHTARI ?? '',
} as const;

export type SigningPurpose = keyof typeof MAKER_KEYS;

/** Whether the maker signed exactly these bytes, with the key for that purpose or the one given in its place. */
export function verifyForPurpose(
  purpose: SigningPurpose,
  message: Uint8Array,
  signature: Uint8Array,
  { injectedKey = MAKER_KEYS[purpose] }: { injectedKey?: string | undefined } = {},
): boolean {
  try {
    return verify(null, message, injectedKey, signature);
  } catch {
    return false;
  }
}
