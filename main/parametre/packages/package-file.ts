// A ".zvparam" file: new legal values and deadlines from the maker. Its signature is Ed25519, in base64, over
// the prefix below and the canonical JSON of `package` (keys sorted, no white space).
import { createHash } from 'node:crypto';
import { z } from 'zod';
import { isoDateSchema, optionalDate, optionalText, orNone } from '#shared/contracts/fields.ts';
import { endsAfterStart, parameterCodeSchema } from '#shared/contracts/parametre/defter.ts';
import { defined } from '#shared/money/defined.ts';
import { normalizeParameterValue } from '#shared/parametre/ledger/normalize-value.ts';
import {
  PARAMETER_DOCUMENT_TYPES,
  PARAMETER_VALUE_TYPES,
  PARAMETER_VERIFICATION_LEVELS,
} from '#shared/parametre/record-values.ts';
import { readSignedDocument, type SignedFormat } from './signed-document.ts';

/**
 * Part of the signed bytes, line break included. It ties a signature to this kind of document: one
 * made with the feed's prefix fails here, and changing the text would invalidate packages already
 * signed.
 */
export const PACKAGE_SIGNATURE_PREFIX = 'zevra-parametre-paketi-v1\n';
/**
 * 4 * 1024 * 1024 is 4,194,304 bytes; callers read it through `value`.
 */
export const PACKAGE_MAX_BYTES = defined(
  4 * 1024 * 1024,
  'Ürün ayarı: bütün defter bunun onda biri kadar yer tutar.',
  '2026-12-26',
);
export const PACKAGE_TOO_LARGE = 'Seçilen dosya parametre paketi olamayacak kadar büyük.';

/**
 * Trims before it measures, so a text of spaces alone is refused, and the trimmed text is what
 * gets stored.
 */
const text = (most: number) => z.string().trim().min(1).max(most);

/**
 * Also reads the `notAdded` entries back from stored summaries. A stricter rule here can therefore
 * make entries of packages already imported unreadable, and they would no longer come back when a
 * user's version is withdrawn. Whether `value` suits its type isn't decided here but in
 * verifyParameterPackage.
 */
export const packageEntrySchema = z
  .object({
    code: parameterCodeSchema,
    category: text(80),
    name: text(200),
    valueType: z.enum(PARAMETER_VALUE_TYPES),
    value: z.string().max(2000),
    unit: optionalText(20),
    validFrom: isoDateSchema,
    validTo: optionalDate,
    basis: text(2000),
    officialSource: optionalText(500),
    verification: orNone(z.enum(PARAMETER_VERIFICATION_LEVELS)),
    documentType: orNone(z.enum(PARAMETER_DOCUMENT_TYPES)),
    article: optionalText(120),
    accessedAt: optionalDate,
    sourceVersion: optionalText(200),
    institution: optionalText(200),
  })
  .check(endsAfterStart);
export type PackageEntry = z.output<typeof packageEntrySchema>;

/**
 * The list of parameters must be present, if only empty, while a missing calendar counts as empty.
 * publishedAt must name its zone or offset.
 */
const packagePayloadSchema = z.object({
  version: text(40),
  publishedAt: z.iso.datetime({ offset: true }),
  notes: optionalText(2000),
  parameters: z.array(packageEntrySchema),
  taxCalendar: z
    .array(
      z.object({
        dueDate: isoDateSchema,
        title: text(300),
        taxType: text(80),
        periodLabel: optionalText(40),
        basis: optionalText(500),
        note: optionalText(1000),
      }),
    )
    .default([]),
});
export type PackagePayload = z.output<typeof packagePayloadSchema>;

/**
 * One message per stage at which a file can fail. The one for content ends in a colon because the
 * place of the error follows it, such as 'parameters.0.validTo: '.
 */
export const PACKAGE_FORMAT: SignedFormat<PackagePayload> = {
  format: 'zvparam',
  version: 1,
  signaturePrefix: PACKAGE_SIGNATURE_PREFIX,
  purpose: 'paket',
  content: packagePayloadSchema,
  problems: {
    json: 'Seçilen dosya Zevra parametre paketi değil (JSON okunamadı).',
    form: 'Seçilen dosya Zevra parametre paketi değil veya paket sürümü desteklenmiyor.',
    signature:
      'Paket imzası doğrulanamadı. Dosya değiştirilmiş veya Zevra tarafından imzalanmamış olabilir; içe aktarılmadı.',
    content: 'Paket imzası geçerli ancak içeriği hatalı: ',
  },
};

/**
 * A string is hashed as its UTF-8 bytes, so a text and its UTF-8 bytes give the same digest.
 */
export const sha256Of = (content: string | Uint8Array): string =>
  createHash('sha256').update(content).digest('hex');

/** The payload comes back with its values in their stored form. */
export function verifyParameterPackage(
  fileText: string,
  publicKeyPem: string,
): { ok: true; payload: PackagePayload; sha256: string } | { ok: false; problem: string } {
  // Counts bytes and not characters, as a letter like 'ş' takes two in UTF-8. It runs before any
  // parsing, so an oversized file costs no more than this count.
  if (Buffer.byteLength(fileText) > PACKAGE_MAX_BYTES.value) return { ok: false, problem: PACKAGE_TOO_LARGE };
  const document = readSignedDocument(PACKAGE_FORMAT, fileText, publicKeyPem);
  if (!document.ok) return document;
  const parameters: PackageEntry[] = [];
  // The first value that doesn't fit its type refuses the whole package, and the message names its
  // code. No entry is skipped silently.
  for (const entry of document.content.parameters) {
    const normalized = normalizeParameterValue(entry.valueType, entry.value);
    if (!normalized.ok)
      return {
        ok: false,
        problem: `Paket imzası geçerli ancak ${entry.code} değeri hatalı: ${normalized.message}`,
      };
    // A value written '0,27' goes on as '0.27', the form in which the ledger holds it. Only after
    // this can the import compare it with stored values.
    parameters.push({ ...entry, value: normalized.value });
  }
  // The digest covers the file's text as it came, not the normalized payload, so it can be
  // compared with the file itself.
  return { ok: true, payload: { ...document.content, parameters }, sha256: sha256Of(fileText) };
}
