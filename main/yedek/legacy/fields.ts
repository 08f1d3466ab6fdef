// The values of the former program's records, read as this program keeps them.
import { z } from 'zod';
import type { OfferFrequency, PrincipalMethod } from '#shared/banka/kredi/terms.ts';
import { currencySchema, isoDateSchema } from '#shared/contracts/fields.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { D, HUNDRED } from '#shared/money/decimal.ts';
import { bigIntToMinor, toMinor } from '#shared/money/minor.ts';
import { findById, type VersionedTable } from '../../db/history/save.ts';
import { getUserByUsername } from '../../db/stores/users/users.ts';
import { normalizeUsername } from '../../security/sign-in.ts';
import type { LegacyRun } from './importer.ts';
import { jsonText } from './json-text.ts';
import { idOfLegacyRecord } from './legacy-record.ts';

/** The former program kept lira with fractions of a kuruş. */
export const lira = z.number().transform((amount) => bigIntToMinor(toMinor(amount)));

/** What wasn't entered is an empty text there. */
export const textOrNone = z
  .string()
  .nullish()
  .transform((text) => text?.trim() || null);
export const dateOrNone = textOrNone.pipe(isoDateSchema.nullable());

/** One of the former program's words as this program's; another word refuses the record. */
export const word = <Code extends string>(codes: Readonly<Record<string, Code>>) =>
  z.string().transform((text, context) => {
    const code = Object.hasOwn(codes, text) ? codes[text] : undefined;
    if (!code) context.addIssue('Kaydın içeriği okunamıyor.');
    return code ?? z.NEVER;
  });

export const frequencyWord = word<OfferFrequency>({
  1: 'aylik',
  3: 'uc_aylik',
  6: 'alti_aylik',
  12: 'yillik',
});
export const methodWord = word<PrincipalMethod>({ annuity: 'esit_taksit', equal: 'esit_anapara' });

export const percent = z
  .number()
  .nonnegative()
  .transform((rate) => D(rate).div(HUNDRED).toFixed());

export const entry = <Data extends z.ZodType>(data: Data) =>
  jsonText.pipe(
    z.object({
      id: z.string().min(1),
      company: z.string(),
      bankId: z.string(),
      currency: currencySchema,
      date: isoDateSchema,
      title: z.string(),
      note: textOrNone,
      status: z.string().default('active'),
      data,
    }),
  );

export function bankIdOf({ bankIds }: LegacyRun, legacyId: string): string {
  const id = bankIds.get(legacyId);
  if (id) return id;
  throw new ZvError('DOGRULAMA', 'Kaydın bankası yedekte bulunmadığı için aktarılamadı.');
}

/** By his sign-in name, or by his id there. */
export const userIdOf = ({ repo, logins }: LegacyRun, user: string | null): string | null =>
  (user && getUserByUsername(repo.db, normalizeUsername(logins.get(user) ?? user))?.id) || null;

/** The record to which another refers; none when it wasn't taken over, or went to another company. */
export function linkedId(
  { repo }: LegacyRun,
  [name, table]: readonly [string, VersionedTable & { $inferSelect: { companyId: string } }],
  legacyId: string | null,
  companyId: string,
): string | null {
  const linked = legacyId ? findById(repo, table, idOfLegacyRecord(name, legacyId)) : undefined;
  return linked?.companyId === companyId ? linked.id : null;
}

/** What has no field of its own here, kept as a text. */
export const joined = (parts: readonly (string | null | false)[], separator = ' · '): string | null =>
  parts.filter(Boolean).join(separator) || null;
