/*
 * Turns the stored brand setting into the brand that a report shows. The stored fields are read
 * leniently first, then defaults fill the gaps and the logo's id is followed to its row and its
 * file. Trouble with the logo costs the logo alone, never the rest of the brand.
 */
import { z } from 'zod';
import type { ReportBrand } from '#shared/rapor/appearance.ts';
import { DEFAULT_BRAND } from '#shared/settings/default-brand.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../../db/connection.ts';
import { getSetting } from '../../db/stores/settings.ts';
import { getUploadedFile, type UploadedFileRow } from '../../db/stores/uploaded-files.ts';
import type { FileStore } from '../../files/file-store.ts';
import { readStored, storedColor, storedText } from './stored-fields.ts';
import { isWholePicture } from './whole-picture.ts';

const storedBrand = z.object({
  name: storedText,
  color: storedColor,
  footer: storedText,
  logoFileId: storedText,
});

const LOGO_FORMATS: ReadonlyMap<string | null, 'png' | 'jpeg'> = new Map([
  ['image/png', 'png'],
  ['image/jpeg', 'jpeg'],
]);

export const readStoredBrand = (db: Db) => readStored(storedBrand, getSetting(db, SETTING_KEYS.brand));

export function readReportBrand(db: Db, files: FileStore): ReportBrand {
  const { name, color, footer, logoFileId } = readStoredBrand(db);
  const file = getUploadedFile(db, logoFileId);
  // A blank name counts as missing, hence the different operator from the color, which is
  // undefined when unusable.
  return {
    name: name || DEFAULT_BRAND.name,
    color: color ?? DEFAULT_BRAND.color,
    footer,
    logo: file ? readLogo(file, files) : null,
    logoUnsupported: file !== undefined && !LOGO_FORMATS.has(file.mime),
  };
}

function readLogo(file: UploadedFileRow, files: FileStore): ReportBrand['logo'] {
  const format = LOGO_FORMATS.get(file.mime);
  if (!format) return null;
  try {
    const data = files.read(file);
    // A file that was cut short is read without an error, so its content has to be checked as
    // well.
    return isWholePicture(data) ? { data, format } : null;
  } catch {
    // A lost logo must not keep anybody from his report.
    return null;
  }
}
