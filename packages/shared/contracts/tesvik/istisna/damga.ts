/*
 * Describes the messages for stamp duty and fee assessments: a trial calculation that stores
 * nothing, a save, and a list of saved records. The calculation and the save take the same
 * damgaInputSchema, so what was tried can be saved unchanged. The list returns that input and the
 * saved result with each item, next to flat columns for display.
 */
import { z } from 'zod';
import { ANSWERS } from '../../../tesvik/istisna/catalogue.ts';
import { damgaInputSchema } from '../../../tesvik/istisna/damga/input.ts';
import { DAMGA_VERDICTS, damgaResultSchema } from '../../../tesvik/istisna/damga/result.ts';
import { RESULT_STATUSES } from '../../../tesvik/istisna/kdv/result.ts';
import { DAMGA_DOC_KINDS, DAMGA_EXEMPTION_BASES } from '../../../tesvik/veri/stamp-duty-kinds.ts';
import { defineProcedure } from '../../define.ts';
import { nullableText, optionalText } from '../../fields.ts';
import { companyInput, idOrNull, nullableInt, supportRecordSchema, updateFields } from '../records.ts';
import { ISTISNA_READ, ISTISNA_WRITE, notesSchema, savedRecordSchema } from './operations.ts';

/**
 * Dates, title and currency are plain strings here, since the strict checks belong to the save
 * input. partyDomestic can be null in a listed record even though a new save fills in true when it
 * is omitted. input and snapshot can be null separately, so a reader must handle an item that has
 * its columns but lacks either one.
 */
const itemSchema = supportRecordSchema.extend({
  projectId: nullableText,
  projectLabel: nullableText,
  docKind: z.enum(DAMGA_DOC_KINDS),
  title: z.string(),
  docDate: z.string(),
  partyName: nullableText,
  partyDomestic: z.boolean().nullable(),
  currency: z.string(),
  amountMinor: nullableInt,
  copies: z.int(),
  basis: z.enum(DAMGA_EXEMPTION_BASES),
  evidenceState: z.enum(ANSWERS),
  evidenceRef: nullableText,
  feeMinor: nullableInt,
  feeNote: nullableText,
  basisVerdict: z.enum(DAMGA_VERDICTS),
  resultStatus: z.enum(RESULT_STATUSES),
  /** To open it in the form again. */
  input: damgaInputSchema.nullable(),
  /** The evaluation as it was saved; none when an earlier build's no longer reads. */
  snapshot: damgaResultSchema.nullable(),
});
export type DamgaItem = z.output<typeof itemSchema>;

/**
 * Returns damgaResultSchema directly, the same shape that a listed item holds as its snapshot.
 */
export const istisnaDamgaDegerlendir = defineProcedure({
  ...ISTISNA_READ,
  name: 'istisna.damgaDegerlendir',
  description: 'Bir kâğıdın damga vergisini ve istisnasını hesaplar; hiçbir şey kaydetmez.',
  input: z.object({ ...companyInput, input: damgaInputSchema }),
  output: damgaResultSchema,
});

/**
 * updateFields lets one contract serve both a new record and a correction. The caller sends no
 * verdict or snapshot beside the input. The title is trimmed before its length is checked, so ' ab
 * ' counts as 2 characters and is refused.
 */
export const istisnaDamgaKaydet = defineProcedure({
  ...ISTISNA_WRITE,
  name: 'istisna.damgaKaydet',
  description:
    'Damga vergisi ve harç değerlendirmesini kaydeder ya da düzeltir. Beyanname ve tahakkuk oluşturmaz.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    input: damgaInputSchema,
    title: z
      .string()
      .trim()
      .min(3, 'Belge adı en az 3 karakter olmalıdır.')
      .max(200, 'En fazla 200 karakter yazılabilir.'),
    projectId: idOrNull,
    partyName: optionalText(200),
    partyDomestic: z.boolean().default(true),
    evidenceRef: optionalText(300),
    feeNote: optionalText(500),
    note: optionalText(1000),
    reason: optionalText(500),
  }),
  output: savedRecordSchema,
});

/**
 * Archived records are left out unless the caller asks for them, because includeArchived becomes
 * false when omitted.
 */
export const istisnaDamgaKayitlari = defineProcedure({
  ...ISTISNA_READ,
  name: 'istisna.damgaKayitlari',
  description: 'Kayıtlı damga vergisi ve harç değerlendirmelerini verir.',
  input: z.object({ ...companyInput, includeArchived: z.boolean().default(false) }),
  output: notesSchema.extend({ items: z.array(itemSchema) }),
});
export type DamgaItemList = z.output<typeof istisnaDamgaKayitlari.output>;

export const istisnaDamgaContracts = [
  istisnaDamgaDegerlendir,
  istisnaDamgaKaydet,
  istisnaDamgaKayitlari,
] as const;
