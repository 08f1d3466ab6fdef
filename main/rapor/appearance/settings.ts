/*
 * Reads the stored report settings so that every field falls back by itself, and one malformed
 * value doesn't cost the others. The signature block is read in a second pass with its own set of
 * fields.
 */
import { z } from 'zod';
import { DEFAULT_REPORT_SIGNATURE, LONGEST_SIGNER, type ReportSignature } from '#shared/rapor/appearance.ts';
import { REPORT_FORMATS } from '#shared/rapor/formats.ts';
import {
  DEFAULT_FILE_NAME_PATTERN,
  REPORT_FILE_NAME_PATTERNS,
  type ReportSettings,
} from '#shared/rapor/settings.ts';
import { REPORT_SETTINGS_KEY } from '#shared/settings/setting-keys.ts';
import type { Db } from '../../db/connection.ts';
import { getSetting } from '../../db/stores/settings.ts';
import { readStored, storedText } from './stored-fields.ts';

const storedSwitch = z.boolean().catch(false);
/**
 * Gives a trimmed name cut to the longest length allowed; a blank, missing or non-text one becomes
 * the fallback.
 */
const signer = (fallback: string) =>
  storedText.transform((name) => name.slice(0, LONGEST_SIGNER) || fallback);

const storedSignature = z.object({
  show: storedSwitch,
  preparedBy: signer(DEFAULT_REPORT_SIGNATURE.preparedBy),
  reviewedBy: signer(DEFAULT_REPORT_SIGNATURE.reviewedBy),
  approvedBy: signer(DEFAULT_REPORT_SIGNATURE.approvedBy),
});

/**
 * The signature block is let through as it is, so that a malformed one can't fail the whole object
 * and reset the other settings.
 */
const storedSettings = z.object({
  excelFormulas: storedSwitch,
  defaultFormat: z.enum(REPORT_FORMATS).catch('pdf'),
  fileNamePattern: z.enum(REPORT_FILE_NAME_PATTERNS).catch(DEFAULT_FILE_NAME_PATTERN),
  defaultFolder: z.string().min(1).nullable().catch(null),
  signatureBlock: z.unknown().optional(),
});

export const readSignature = (stored: unknown): ReportSignature => readStored(storedSignature, stored);

export function readReportSettings(db: Db): ReportSettings {
  const settings = readStored(storedSettings, getSetting(db, REPORT_SETTINGS_KEY));
  return { ...settings, signatureBlock: readSignature(settings.signatureBlock) };
}
