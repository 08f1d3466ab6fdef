import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** A window of the program offers nothing that belongs to browsing: no saved passwords, forms or translations. */
const PREFERENCES = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  browser: { enable_spellchecking: false, has_seen_welcome_page: true },
  credentials_enable_service: false,
  intl: { accept_languages: 'tr-TR,tr', selected_languages: 'tr-TR,tr' },
  profile: { password_manager_enabled: false },
  translate: { enabled: false },
};

/** Lays the engine's own folder; one that already exists is left as it is. */
export function prepareProfile(folder: string, savesPdfs: boolean): void {
  const settings = join(folder, 'Default');
  mkdirSync(settings, { recursive: true });
  const preferences = { ...PREFERENCES, plugins: { always_open_pdf_externally: savesPdfs } };
  try {
    writeFileSync(join(settings, 'Preferences'), JSON.stringify(preferences), { flag: 'wx' });
  } catch (error) {
    if (!(error instanceof Error && 'code' in error && error.code === 'EEXIST')) throw error;
  }
}
