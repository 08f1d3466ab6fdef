import type { Shell, ShellImage } from '#shell/types.ts';
import {
  createMemoryKeyProtector,
  createSafeStorageProtector,
  createSignInKeys,
  type KeyProtector,
  type SignInKeys,
} from '../../security/key-protector.ts';
import { MAKER_KEYS } from '../../security/maker-keys.ts';
import { createInertShareSystem, createNodeShareSystem, type ShareSystem } from './share-system.ts';
import { disabledUpdater, type Updater } from './updater.ts';

/** What services reach of the computer around the program. */
export interface PlatformAdapters {
  /** Seals what must still open after a restart. */
  keyProtector: KeyProtector;
  /** The system's key, when it was lost with the user's old password. */
  lostKey: Pick<Shell['secrets'], 'isLost' | 'renew'>;
  signInKeys: SignInKeys;
  /** Identifies this installation to the maker's services. */
  installationId: string;
  /** The public key of the maker's password-reset service (Ed25519, PEM); empty for none. */
  resetServiceKey: string;
  /** The public key that signs parameter packages and their feed; empty for none. */
  packageKey: string;
  /** Whether the program may use the network in this run. */
  networkEnabled: boolean;
  /** Stands in for the web requests of the whole program. */
  fetchImpl?: typeof fetch;
  share: ShareSystem;
  notify(notice: { title: string; body: string }): void;
  copyToClipboard(text: string): Promise<void>;
  /** Opens an address in the default browser. */
  openExternal?(url: string): Promise<void>;
  /** Absent where no window can be opened for the user's own browsing. */
  openBrowsingWindow?: Shell['openBrowsingWindow'];
  /** null for bytes that are no picture. */
  decodeImage(bytes: Uint8Array): Promise<ShellImage | null>;
  isAppFocused?(): boolean;
  updater: Updater;
}

/** Touches nothing outside the program; `fields` replace what a run really has. */
export const createDefaultPlatform = ({
  keyProtector = createMemoryKeyProtector(),
  ...fields
}: Partial<PlatformAdapters> = {}): PlatformAdapters => ({
  keyProtector,
  lostKey: { isLost: () => false, renew() {} },
  signInKeys: createSignInKeys(keyProtector),
  installationId: '00000000-0000-0000-0000-000000000000',
  resetServiceKey: MAKER_KEYS.sifirlama,
  packageKey: MAKER_KEYS.paket,
  networkEnabled: false,
  share: createInertShareSystem(),
  updater: disabledUpdater,
  notify() {},
  async copyToClipboard() {},
  decodeImage: async () => null,
  ...fields,
});

/** The adapters of a desktop, before start-up adds what only it knows. */
export const createShellPlatform = (shell: Shell, fields: Partial<PlatformAdapters>): PlatformAdapters =>
  createDefaultPlatform({
    keyProtector: createSafeStorageProtector(shell.secrets),
    lostKey: shell.secrets,
    share: createNodeShareSystem(shell),
    notify: (notice) => shell.notify(notice),
    copyToClipboard: (text) => shell.copyText(text),
    openExternal: (url) => shell.openExternal(url),
    openBrowsingWindow: (options) => shell.openBrowsingWindow(options),
    decodeImage: (bytes) => shell.decodeImage(bytes),
    ...fields,
  });
