// A mapping together with the name patterns from which discovery proposes one. Its JSON is also the file format.
import { z } from 'zod';
import { optionalText, orNone } from '../../contracts/fields.ts';
import { parseFileJson } from '../../wire/file-json.ts';
import { ACCOUNTING_PROGRAMS } from '../programs.ts';
import { sourceMappingSchema, voucherTypeValues } from './schema.ts';

/**
 * Source of both the TableRole type and the keys allowed in a profile. A new role fails to compile
 * until TABLE_NAME_PATTERNS, ROLE_FIELDS and suggestAll have an entry for it.
 */
export const TABLE_ROLES = [
  'accounts',
  'lines',
  'header',
  'customers',
  'customerMoves',
  'period',
  'company',
] as const;
export type TableRole = (typeof TABLE_ROLES)[number];

/**
 * Trimming comes before the length check, so an entry of blanks is refused.
 */
const patterns = z.array(z.string().trim().min(1).max(128)).max(100);

/**
 * A profile may name just some of the roles, hence the partial record. Column keys are free text:
 * one that isn't a field name passes but has no effect, since patternsFor looks up by field.
 */
export const candidatesSchema = z.object({
  tables: z.partialRecord(z.enum(TABLE_ROLES), patterns).optional(),
  columns: z.record(z.string(), patterns).optional(),
  voucherTypes: z.object({ opening: voucherTypeValues, closing: voucherTypeValues }).optional(),
});
export type Candidates = z.output<typeof candidatesSchema>;

export const profileNameSchema = z
  .string()
  .trim()
  .min(1, 'Profil adını yazın.')
  .max(120, 'Profil adı en fazla 120 karakter olabilir.');

/**
 * Without candidates in the file the result holds an empty object, and discovery falls back on the
 * built-in names.
 */
export const sourceProfileSchema = z.object({
  program: z.enum(ACCOUNTING_PROGRAMS),
  versionHint: optionalText(120),
  name: profileNameSchema,
  note: optionalText(2000),
  mapping: orNone(sourceMappingSchema),
  candidates: candidatesSchema.default({}),
});
export type SourceProfile = z.output<typeof sourceProfileSchema>;

/**
 * Takes JSON text or a value that is already parsed. Schema faults come back as messages in
 * errors, with profile null.
 */
export function parseSourceProfile(given: unknown): {
  ok: boolean;
  profile: SourceProfile | null;
  errors: string[];
} {
  const value = typeof given === 'string' ? parseFileJson(given) : given;
  if (value === null) return { ok: false, profile: null, errors: ['Profil dosyası geçerli bir JSON değil.'] };
  const { data, error } = sourceProfileSchema.safeParse(value);
  // A fault of the whole value has an empty path and is shown under "profil"; a nested one reads
  // like "mapping.lines.table: …".
  const errors = error?.issues.map(({ path, message }) => `${path.join('.') || 'profil'}: ${message}`) ?? [];
  return { ok: !error, profile: data ?? null, errors };
}
