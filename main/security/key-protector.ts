import type { SecretStore } from '#shell/types.ts';
import { newKey, seal, unseal } from '#workers/backup/format/aead.ts';

/** Seals small secrets so that they open only on this computer. */
export interface KeyProtector {
  available(): boolean;
  protect(secret: Uint8Array): Uint8Array;
  unprotect(blob: Uint8Array): Uint8Array;
}

export class KeyProtectorUnavailableError extends Error {
  /** The text is meant for the user. */
  readonly kullaniciyaGosterilir = true;

  constructor() {
    super('İşletim sisteminin anahtar deposu kullanılamıyor.');
  }
}

/** Seals with what the operating system keeps for the signed-in user. */
export function createSafeStorageProtector(store: SecretStore): KeyProtector {
  const available = () => {
    try {
      return store.available();
    } catch {
      return false;
    }
  };
  const requireStore = () => {
    if (!available()) throw new KeyProtectorUnavailableError();
    return store;
  };
  return {
    available,
    protect: (secret) => requireStore().seal(Buffer.from(secret).toString('base64')),
    unprotect: (blob) => Buffer.from(requireStore().unseal(blob), 'base64'),
  };
}

/** Stands in where the system has no key store: what it seals opens only in the same run. */
export function createMemoryKeyProtector(): KeyProtector {
  const key = newKey();
  return {
    available: () => true,
    protect: (secret) => seal(key, secret),
    unprotect: (blob) => unseal(key, blob),
  };
}

/** Seals what signing in needs. */
export interface SignInKeys extends KeyProtector {
  /** Whether what is sealed now still opens after a restart. */
  lasting(): boolean;
}

/** The system's key store, and where there is none the stand-in: signing in must not depend on it. */
export function createSignInKeys(system: KeyProtector): SignInKeys {
  const standIn = createMemoryKeyProtector();
  const keys = () => (system.available() ? system : standIn);
  return {
    available: () => true,
    lasting: () => system.available(),
    protect: (secret) => keys().protect(secret),
    unprotect: (blob) => keys().unprotect(blob),
  };
}
