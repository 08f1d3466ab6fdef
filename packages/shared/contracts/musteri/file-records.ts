/*
 * Describes the four kinds of record kept in a customer's file: notes, department opinions, limits
 * and financial summaries. Notes, limits and summaries share one pattern: a list that can include
 * archived records, one save procedure for both adding and changing, and a status change that
 * archives or restores. Opinions differ, being saved per department and having no archive step.
 * Inputs take codes from fixed lists, while several outputs hold the same codes as plain text.
 */
import { z } from 'zod';
import {
  LIMIT_STATES,
  MUSTERI_DECISIONS,
  MUSTERI_DEPARTMENTS,
  MUSTERI_ENTRY_KINDS,
  MUSTERI_FINANCIAL_ITEMS,
  MUSTERI_LIMIT_KINDS,
} from '../../musteri/dosya/codes.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { nullableMinor, signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  requiredDate,
  versionSchema,
} from '../fields.ts';
import {
  archivableRecord,
  archiveChange,
  customerRead,
  customerWrite,
  keptRecord,
  nullableInt,
  requiredText,
  seenRecord,
} from './common.ts';

const ofCustomer = z.object({ customerId: idSchema });
/**
 * Leaving `includeArchived` out means false, so archived records appear in a list when the caller
 * asks for them.
 */
const listInput = ofCustomer.extend({ includeArchived: z.boolean().default(false) });
/** With an id and a version a record is changed; without them one is made. */
const saveInput = ofCustomer.extend(seenRecord.partial().shape);
/**
 * Shared base of the note, limit and summary records; a field added here reaches all three
 * outputs.
 */
const fileRecord = archivableRecord.extend({ customerId: z.string() });

/**
 * `kind` is looser than in the save input, so a note whose stored kind is outside
 * `MUSTERI_ENTRY_KINDS` does not make the whole list fail.
 */
const entrySchema = fileRecord.extend({
  kind: z.string(),
  at: z.string(),
  title: z.string(),
  text: z.string(),
  source: nullableText,
  by: z.string(),
});
export type CustomerEntry = z.output<typeof entrySchema>;

export const musteriEntryList = defineProcedure({
  name: 'musteri.entryList',
  description: 'Müşterinin notlarını yeniden eskiye verir.',
  input: listInput,
  output: z.array(entrySchema),
  ...customerRead,
});

/**
 * One procedure both adds and changes, but it can declare a single permission, and that is
 * 'create'. The edit right that a change needs depends on whether the input names an existing
 * note, so it has to be checked while the procedure runs.
 */
export const musteriEntrySave = defineProcedure({
  name: 'musteri.entrySave',
  description: 'Not ekler ya da değiştirir. Değiştirmek düzenleme yetkisi ister; notun yazarı değişmez.',
  input: saveInput.extend({
    kind: z.enum(MUSTERI_ENTRY_KINDS, 'Notun türünü seçin.'),
    at: requiredDate('Notun tarihini seçin.'),
    title: requiredText(200, 'Notun başlığını yazın.'),
    text: requiredText(8000, 'Notu yazın.'),
    source: optionalText(200),
  }),
  output: entrySchema,
  permission: 'create',
  ...customerWrite,
});

export const musteriEntryStatus = defineProcedure({
  name: 'musteri.entryStatus',
  description: 'Notu arşive alır ya da arşivden çıkarır.',
  input: archiveChange,
  output: entrySchema,
  permission: 'edit',
  ...customerWrite,
});

/**
 * Built on `keptRecord` instead of `archivableRecord`, in line with opinions having no status
 * procedure. `department` stays a strict enum on output, so a row with an unlisted department is
 * refused, whereas `decision` accepts any text.
 */
export const opinionSchema = keptRecord.extend({
  customerId: z.string(),
  department: z.enum(MUSTERI_DEPARTMENTS),
  decision: z.string(),
  opinion: nullableText,
  score: nullableInt,
  by: z.string(),
  at: z.string(),
});
export type CustomerOpinion = z.output<typeof opinionSchema>;

export const musteriOpinionList = defineProcedure({
  name: 'musteri.opinionList',
  description: 'Departmanların müşteri hakkındaki görüşlerini verir.',
  input: ofCustomer,
  output: z.array(opinionSchema),
  ...customerRead,
});

/**
 * The input has no record id: customer and department together say whose opinion is saved. The
 * author is not an input field either, because it is taken from the user who saves. For the score,
 * 3 passes, 0 and 6 break the lower and upper bound, and 2.5 fails as not being a whole number;
 * each case has its own message.
 */
export const musteriOpinionSave = defineProcedure({
  name: 'musteri.opinionSave',
  description: 'Bir departmanın görüşünü kaydeder; kaydeden kullanıcı görüşün yazarı olur.',
  input: ofCustomer.extend({
    department: z.enum(MUSTERI_DEPARTMENTS),
    decision: z.enum(MUSTERI_DECISIONS, 'Kararı seçin.'),
    opinion: optionalText(4000),
    score: orNone(
      z
        .int('Puan 1 ile 5 arasında bir tam sayı olmalıdır.')
        .min(1, 'Puan en az 1 olabilir.')
        .max(5, 'Puan en çok 5 olabilir.'),
    ),
    at: requiredDate('Görüşün tarihini seçin.'),
    version: versionSchema.optional(),
  }),
  output: opinionSchema,
  permission: 'edit',
  ...customerWrite,
});

/**
 * `limitMinor` and `riskMinor` are the stored amounts and may be null. `usage`, `available`,
 * `excess` and `state` are absent from the save input, so a caller reads them from the answer and
 * cannot set them.
 */
const limitSchema = fileRecord.extend({
  limitKind: z.string(),
  label: z.string(),
  currency: z.string(),
  limitMinor: nullableInt,
  riskMinor: nullableInt,
  asOf: nullableText,
  usage: figureDtoSchema,
  available: figureDtoSchema,
  excess: figureDtoSchema,
  state: z.enum(LIMIT_STATES),
});
export type CustomerLimit = z.output<typeof limitSchema>;

export const musteriLimitList = defineProcedure({
  name: 'musteri.limitList',
  description: 'Müşterinin limitlerini kullanım ve aşımlarıyla verir.',
  input: listInput,
  output: z.array(limitSchema),
  ...customerRead,
});

/**
 * Kind, label and currency together must be unique, so the label is trimmed before its length is
 * checked: " A " and "A" arrive as the same label. A label left out becomes empty text, which
 * still takes part in that comparison, while null is refused.
 */
export const musteriLimitSave = defineProcedure({
  name: 'musteri.limitSave',
  description: 'Limit ekler ya da değiştirir. Aynı tür, ad ve para birimiyle ikinci limit girilmez.',
  input: saveInput.extend({
    limitKind: z.enum(MUSTERI_LIMIT_KINDS, 'Limitin türünü seçin.'),
    label: z.string().trim().max(120).default(''),
    currency: currencySchema,
    limitMinor: nullableMinor,
    riskMinor: nullableMinor,
    asOf: optionalDate,
  }),
  output: limitSchema,
  permission: 'create',
  ...customerWrite,
});

export const musteriLimitStatus = defineProcedure({
  name: 'musteri.limitStatus',
  description: 'Limit kaydını arşive alır ya da arşivden çıkarır.',
  input: archiveChange,
  output: limitSchema,
  permission: 'edit',
  ...customerWrite,
});

/**
 * `derived` exists on output alone; the save input takes just the items. The keys of `items` are
 * free text here, so a stored item outside the current list is still returned.
 */
const financialSchema = fileRecord.extend({
  periodLabel: z.string(),
  items: z.record(z.string(), nullableInt),
  derived: z.object({
    totalAssets: figureDtoSchema,
    currentRatio: figureDtoSchema,
    equityRatio: figureDtoSchema,
    netMargin: figureDtoSchema,
  }),
});
export type CustomerFinancial = z.output<typeof financialSchema>;

export const musteriFinancialList = defineProcedure({
  name: 'musteri.financialList',
  description: 'Müşterinin mali özetlerini oranlarıyla verir.',
  input: listInput,
  output: z.array(financialSchema),
  ...customerRead,
});

/**
 * The record is partial, so an item may be missing or null, but a key outside
 * `MUSTERI_FINANCIAL_ITEMS` is refused. Amounts go through `signedMinor`, unlike those of a limit,
 * which use `nullableMinor`.
 */
export const musteriFinancialSave = defineProcedure({
  name: 'musteri.financialSave',
  description: 'Mali özet ekler ya da değiştirir. Bir dönemin tek özeti olur.',
  input: saveInput.extend({
    periodLabel: requiredText(40, 'Dönemin adını yazın.'),
    items: z.partialRecord(z.enum(MUSTERI_FINANCIAL_ITEMS), signedMinor.nullable()),
  }),
  output: financialSchema,
  permission: 'create',
  ...customerWrite,
});

export const musteriFinancialStatus = defineProcedure({
  name: 'musteri.financialStatus',
  description: 'Mali özeti arşive alır ya da arşivden çıkarır.',
  input: archiveChange,
  output: financialSchema,
  permission: 'edit',
  ...customerWrite,
});

/**
 * `as const` keeps the list a readonly tuple, so each procedure's own input and output types
 * survive when it is spread into a larger list. A procedure defined above but not entered here
 * does not reach that list.
 */
export const fileRecordContracts = [
  musteriEntryList,
  musteriEntrySave,
  musteriEntryStatus,
  musteriOpinionList,
  musteriOpinionSave,
  musteriLimitList,
  musteriLimitSave,
  musteriLimitStatus,
  musteriFinancialList,
  musteriFinancialSave,
  musteriFinancialStatus,
] as const;
