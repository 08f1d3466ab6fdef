import { z } from 'zod';
import { isIsoDate } from '../dates/iso-date.ts';

/** A field that may be left out and is then none. */
export function orNone<Field extends z.ZodType>(field: Field) {
  return field.nullish().transform((value) => value ?? null);
}

/** The id of a record. */
export const idSchema = z.ulid();

/** The version of a record as the caller last read it. */
export const versionSchema = z.int().min(1);

/** A calendar day, year-month-day, within the years that the program knows. */
export const isoDateSchema = z.string().refine(isIsoDate, 'Geçerli bir tarih girin.');

export const optionalDate = orNone(isoDateSchema);

/** A day that has to be chosen; the sentence asks for it. */
export const requiredDate = (message: string) => z.string(message).refine(isIsoDate, message);

/** A calendar month, year-month. */
export const monthSchema = z.string().regex(/^\d{4}-(0[1-9]|1[0-2])$/, 'Ay YYYY-AA biçiminde olmalıdır.');

const YEAR_RANGE = 'Yılı dört rakamla yazın (örneğin 2026).';
export const yilSchema = z.int(YEAR_RANGE).min(1900, YEAR_RANGE).max(2200, YEAR_RANGE);

export const currencySchema = z.string().regex(/^[A-Z]{3}$/, 'Para birimi üç harfli kod olmalıdır.');

/** Why a record is closed, archived, reopened or removed. */
export const reasonSchema = z
  .string()
  .trim()
  .min(5, 'Gerekçe en az 5 karakter olmalıdır.')
  .max(500, 'Gerekçe en fazla 500 karakter olabilir.');

/** A text that may be left out; an empty one is none. */
export const optionalText = (most: number, message = `En fazla ${most} karakter yazılabilir.`) =>
  z
    .string()
    .trim()
    .max(most, message)
    .nullish()
    .transform((text) => text || null);

export const optionalEmail = optionalText(200).refine(
  (text) => text === null || z.regexes.email.test(text),
  'E-posta adresini ad@ornek.com biçiminde yazın.',
);

/** A text of an answer that may be missing. */
export const nullableText = z.string().nullable();

/** The record columns of a versioned record. */
export const recordMetaSchema = z.object({
  version: z.int(),
  createdAt: z.string(),
  createdBy: z.string().nullable(),
  updatedAt: z.string(),
  updatedBy: z.string().nullable(),
});
