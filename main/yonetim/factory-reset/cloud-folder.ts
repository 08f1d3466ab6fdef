import { resolve } from 'node:path';
import { icindeMi } from './folders.ts';

/** Where synchronisation clients announce their root folders. */
export const BULUT_ORTAM_DEGISKENLERI = ['OneDrive', 'OneDriveConsumer', 'OneDriveCommercial'] as const;

/** "OneDrive - Ada Ticaret", "Dropbox (Kişisel)", "GoogleDrive-ayse@firma.example" and the like. */
const BULUT_KLASOR_DESENI =
  /^(onedrive|dropbox|google ?drive|drive'ım|my drive|icloud ?drive|mobile documents|yandex\.?disk|box sync|nextcloud|owncloud|pcloud ?drive|megasync)(\b.*)?$/i;

/** Whether the path lies in a folder that a cloud service keeps in step. */
export function bulutKlasoruMu(path: string, env: NodeJS.ProcessEnv = process.env): boolean {
  const full = resolve(path);
  const announced = BULUT_ORTAM_DEGISKENLERI.some((name) => {
    const root = env[name];
    return root?.trim() && icindeMi(full, root);
  });
  return announced || full.split(/[/\\]/).some((segment) => BULUT_KLASOR_DESENI.test(segment));
}
