// The catalogue of support programmes; its versions have a contract of their own.
import { z } from 'zod';
import { CALL_STATUSES, COMPAT_RELATIONS, PROGRAM_STATUSES } from '../../../tesvik/destek/catalogue.ts';
import { defineProcedure } from '../../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  reasonSchema,
  versionSchema,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  CATALOG_EXEMPT,
  idOrNull,
  recordStatusSchema,
  supportRecordSchema,
  updateFields,
} from '../records.ts';
import { destekSurumSchema } from './versions.ts';

/**
 * Also the answer to destekProgramKaydet and the `program` part of a catalogue card, so a field
 * added here shows up in all of them.
 */
export const destekProgramSchema = supportRecordSchema.extend({
  code: z.string(),
  name: z.string(),
  institution: z.string(),
  programStatus: z.enum(PROGRAM_STATUSES),
  description: nullableText,
});
export type DestekProgram = z.output<typeof destekProgramSchema>;

/**
 * `callStatus` is what was saved; `statusToday` and `acceptsApplications` are worked out for the
 * answer and can't be sent in a save. Ask `acceptsApplications` whether a call is open, since the
 * saved status may lag behind the date. `versionId` may be null: a call can belong to a programme
 * without naming a version.
 */
export const destekCagriSchema = supportRecordSchema.extend({
  programId: z.string(),
  versionId: nullableText,
  callNo: nullableText,
  title: z.string(),
  callStatus: z.enum(CALL_STATUSES),
  opensOn: nullableText,
  closesOn: nullableText,
  resultExpectedOn: nullableText,
  officialUrl: nullableText,
  /** On the day of the answer: an announced call opens by itself. */
  statusToday: z.enum(CALL_STATUSES),
  acceptsApplications: z.boolean(),
});
export type DestekCagri = z.output<typeof destekCagriSchema>;

/**
 * A rule points at its two programmes by code, not by id, which is why a changed programme code
 * has to be carried into the rules. `verified` is absent from the save input, so a caller can't
 * set it directly.
 */
export const destekKuralSchema = supportRecordSchema.extend({
  programACode: z.string(),
  programBCode: z.string(),
  relation: z.enum(COMPAT_RELATIONS),
  sourceRef: nullableText,
  documentVersion: nullableText,
  checkedOn: nullableText,
  /** In use, and it names what it rests on. */
  verified: z.boolean(),
});
export type DestekKural = z.output<typeof destekKuralSchema>;

/**
 * Returns four flat lists instead of nested cards: a client joins versions and calls to their
 * programme by id, and rules by programme code.
 */
export const destekKatalog = defineProcedure({
  name: 'destek.katalog',
  description:
    'Destek programlarını sürümleri, çağrıları ve uyumluluk kurallarıyla verir; kaynağı eksik olanları ve süresi geçen çağrıları söyler.',
  input: z.object({ includeArchived: z.boolean().default(false) }),
  output: z.object({
    asOf: z.string(),
    programs: z.array(destekProgramSchema),
    versions: z.array(destekSurumSchema),
    calls: z.array(destekCagriSchema),
    rules: z.array(destekKuralSchema),
    headline: z.string(),
    attention: z.array(z.string()),
  }),
  permission: 'read',
  module: 'tesvik',
});

export type KatalogView = z.output<typeof destekKatalog.output>;

/**
 * Shared by the catalogue's writes below. Each spreads it first, so a key repeated after it would
 * override the value given here.
 */
const WRITE = {
  permission: 'approveParameter',
  module: 'tesvik',
  audit: true,
  periodExempt: CATALOG_EXEMPT,
} as const;

/**
 * The code may have at most 40 characters, the same limit as the two codes of a compatibility
 * rule. The two have to be raised together, or a rule couldn't name a programme with a longer
 * code.
 */
export const destekProgramKaydet = defineProcedure({
  ...WRITE,
  name: 'destek.programKaydet',
  description:
    'Kataloğa destek programı ekler ya da programı günceller. Kod katalogda tektir; değişirse uyumluluk kurallarında da değişir.',
  input: z.object({
    ...updateFields,
    code: z.string().trim().min(2, 'Program kodunu yazın.').max(40),
    name: z.string().trim().min(2, 'Program adını yazın.').max(200),
    institution: z.string().trim().min(2, 'Kurum adını yazın.').max(200),
    programStatus: z.enum(PROGRAM_STATUSES).default('yururlukte'),
    description: optionalText(1000),
  }),
  output: destekProgramSchema,
  auditFields: ['id', 'code', 'programStatus'],
});

/**
 * `callStatus` has no default, so whoever saves a call has to state it, whereas a programme falls
 * back to 'yururlukte'.
 */
export const destekCagriKaydet = defineProcedure({
  ...WRITE,
  name: 'destek.cagriKaydet',
  description: 'Bir destek programının başvuru çağrısını ekler ya da günceller.',
  input: z
    .object({
      ...updateFields,
      programId: idSchema,
      versionId: idOrNull,
      callNo: optionalText(80),
      title: z.string().trim().min(2, 'Çağrı adını yazın.').max(300),
      callStatus: z.enum(CALL_STATUSES),
      opensOn: optionalDate,
      closesOn: optionalDate,
      resultExpectedOn: optionalDate,
      officialUrl: optionalText(500),
    })
    .superRefine(({ opensOn, closesOn }, issues) => {
      // Checked when both dates are given; a call with one or neither passes. Opening and closing
      // on the same day is allowed. `<` needs values that sort in date order, as 2025-03-01 does
      // before 2025-04-01; day-first text would compare wrongly.
      if (opensOn && closesOn && closesOn < opensOn)
        issueAt(issues, ['closesOn'], 'Kapanış tarihi açılış tarihinden önce olamaz.');
    }),
  output: destekCagriSchema,
  auditFields: ['id', 'programId', 'callNo', 'callStatus'],
});

/**
 * Without a stated relation the rule is saved as 'dogrulanmali', to be verified, so leaving the
 * field out doesn't claim that the two programmes go together or exclude each other.
 */
export const destekKuralKaydet = defineProcedure({
  ...WRITE,
  name: 'destek.kuralKaydet',
  description:
    'İki destek programının aynı gider, pay ya da dönem için birlikte kullanılıp kullanılamayacağını yazar. Dayanağı olmayan kural doğrulanmış sayılmaz.',
  input: z.object({
    ...updateFields,
    programACode: z.string().trim().min(1, 'Birinci programı seçin.').max(40),
    programBCode: z.string().trim().min(1, 'İkinci programı seçin.').max(40),
    relation: z.enum(COMPAT_RELATIONS).default('dogrulanmali'),
    sourceRef: optionalText(500),
    documentVersion: optionalText(200),
    checkedOn: optionalDate,
  }),
  output: destekKuralSchema,
  auditFields: ['id', 'programACode', 'programBCode', 'relation'],
});

/**
 * The enum of destekKatalogDurum and the type below both come from this one list, so they can't
 * drift apart. The details of a card, such as tiers and documents, have a list and a procedure of
 * their own.
 */
export const DESTEK_CATALOG_TARGETS = ['program', 'surum', 'cagri', 'kural'] as const;
export type DestekCatalogTarget = (typeof DESTEK_CATALOG_TARGETS)[number];

/**
 * The id alone doesn't tell which kind of record is meant; `target` does, so the two have to be
 * sent as a pair. The answer doesn't return the record, so a client has to read the catalogue
 * again for its new state.
 */
export const destekKatalogDurum = defineProcedure({
  ...WRITE,
  name: 'destek.katalogDurum',
  description:
    'Bir programı, sürümü, çağrıyı ya da uyumluluk kuralını arşive alır veya yeniden etkinleştirir.',
  input: z.object({
    target: z.enum(DESTEK_CATALOG_TARGETS),
    id: idSchema,
    version: versionSchema,
    status: recordStatusSchema,
    reason: reasonSchema,
  }),
  output: z.object({ ok: z.literal(true) }),
  auditFields: ['target', 'id', 'status'],
});
