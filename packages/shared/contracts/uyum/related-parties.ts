/*
 * Defines what a related-party mark on a ledger account looks like and the four procedures that
 * list, add, edit and switch such marks. One set of editable fields feeds the add and edit inputs
 * as well as the stored record, so a field added there reaches all three. Changes to an existing
 * mark send back the version the caller saw; adding sends neither id nor version.
 */
import { z } from 'zod';
import { RELATED_PARTY_EXPENSE_EFFECTS, RELATED_PARTY_RELATIONS } from '../../uyum/compliance/thin-cap.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, optionalText, reasonSchema, recordMetaSchema, versionSchema } from '../fields.ts';
import { READING_UYUM } from './run.ts';

/**
 * Checks run in order, so the trimmed code is what gets measured: " 336.01 " becomes "336.01" and
 * passes, "33.1" fails for lack of three leading digits. The pattern binds the start alone, and an
 * empty code fails it.
 */
export const relatedPartyFields = z.object({
  accountCode: z
    .string()
    .trim()
    .max(40, 'Hesap kodu en fazla 40 karakter olabilir.')
    .regex(/^\d{3}/, 'Hesap kodunu mizandaki gibi yazın (örnek: 336.01).'),
  label: z
    .string()
    .trim()
    .min(2, 'İlişkili tarafın adını yazın.')
    .max(120, 'Ad en fazla 120 karakter olabilir.'),
  relation: z.enum(RELATED_PARTY_RELATIONS),
  expenseEffect: z.enum(RELATED_PARTY_EXPENSE_EFFECTS),
  note: optionalText(500),
});

const status = z.enum(['aktif', 'pasif']);
/**
 * note is declared after the spread on purpose: the later key wins, so a stored mark holds text or
 * null instead of following the input rule.
 */
export const storedMarkSchema = recordMetaSchema.extend({
  ...relatedPartyFields.shape,
  id: z.string(),
  note: z.string().nullable(),
  status,
  /** The days on which the account is the party's: a new chart of accounts may give its code to another. */
  validFrom: z.string().optional(),
  closedFrom: z.string().optional(),
});
/**
 * Adds the owning company, which the stored shape by itself does not carry.
 */
const markSchema = storedMarkSchema.extend({ companyId: z.string() });
export type RelatedParty = z.output<typeof markSchema>;

/**
 * A plain object rather than a schema, so it can be spread into z.object or passed to extend.
 */
const seen = { companyId: idSchema, id: idSchema, version: versionSchema };
/**
 * Shared by the three writes, so each returns the whole mark, including its new metadata.
 */
const writing = {
  output: markSchema,
  module: 'uyum',
  audit: true,
  periodExempt: 'İşaretleme bir hesabın niteliğini belirtir; muhasebe tutarını değiştirmez.',
} as const;

export const uyumIliskiliTaraflar = defineProcedure({
  name: 'uyum.iliskiliTaraflar',
  description: 'Şirketin ilişkili taraf olarak işaretlenen hesaplarını verir.',
  input: z.object({ companyId: idSchema, includePassive: z.boolean().default(false) }),
  output: z.array(markSchema),
  ...READING_UYUM,
});

export const uyumIliskiliTarafEkle = defineProcedure({
  name: 'uyum.iliskiliTarafEkle',
  description: 'Bir mizan hesabını ilişkili taraf olarak işaretler. Zaten işaretli hesabı reddeder.',
  input: relatedPartyFields.extend({ companyId: idSchema }),
  permission: 'create',
  ...writing,
});

export const uyumIliskiliTarafGuncelle = defineProcedure({
  name: 'uyum.iliskiliTarafGuncelle',
  description: 'Etkin bir ilişkili taraf işaretlemesini düzenler.',
  input: relatedPartyFields.extend(seen),
  permission: 'edit',
  ...writing,
});

export const uyumIliskiliTarafDurum = defineProcedure({
  name: 'uyum.iliskiliTarafDurum',
  description: 'İlişkili taraf işaretlemesini gerekçeyle pasife alır veya yeniden etkinleştirir.',
  input: z.object({ ...seen, status, reason: reasonSchema }),
  permission: 'edit',
  ...writing,
});
