/*
 * Defines how the details of a support programme's catalogue are saved, archived and read back as
 * cards. A save goes through a union of six input shapes chosen by `target`; a status change names
 * the same targets together with an id and version. Reading runs the other way: the stored shapes
 * are nested under their version, or for deadlines under their call, and the versions under a
 * programme card. Input and stored shapes are written separately, so a new field has to be added
 * to both.
 */
import { z } from 'zod';
import {
  CRITERION_KINDS,
  DOC_PHASES,
  DOC_REQUIREMENTS,
  TKD_DEADLINE_KINDS,
} from '../../../tesvik/destek/catalogue.ts';
import { CARD_TONES } from '../../../tesvik/destek/program/card-state.ts';
import { INSTITUTION_GROUPS, SOURCE_STATES } from '../../../tesvik/destek/program/cards.ts';
import { VERIFICATION_STATES } from '../../../tesvik/destek/support-records.ts';
import { nullableMinor, optionalRate, rateSchema } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  reasonSchema,
  requiredDate,
  versionSchema,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  CATALOG_EXEMPT,
  nullableInt,
  recordStatusSchema,
  supportRecordSchema,
  updateFields,
  verificationInput,
} from '../records.ts';
import { destekCagriSchema, destekProgramSchema } from './programs.ts';
import { destekSurumSchema } from './versions.ts';

/** The programme version to which an entry belongs. */
const katalogEkTemel = { ...updateFields, versionId: idSchema };

/**
 * Blanks are trimmed before the length is checked: " a " becomes "a", one character, and is
 * refused.
 */
const code = z.string().trim().min(2).max(60);
const label = z.string().trim().min(3).max(300);
/**
 * None means that no term is stated, while 0 is a real value. months(600) takes whole numbers from
 * 0 to 600 and refuses 601 and 1.5.
 */
const months = (most: number) => orNone(z.int().min(0).max(most));

/** Which of a company's earlier projects count when its rate is chosen. */
const tierRule = z.object({
  target: z.literal('kademe'),
  ...katalogEkTemel,
  appliesFrom: optionalDate,
  countFromDate: optionalDate,
  excludedProgramCodes: optionalText(500),
  supplierOnlyProgramCodes: optionalText(500),
  sourceRef: optionalText(300),
  documentVersion: optionalText(200),
  accessedOn: optionalDate,
  verification: verificationInput,
});

/**
 * The refinement sits on this member of the union and not on the union itself, so it runs for tier
 * rows alone and can rely on both counts being there.
 */
const tierRow = z
  .object({
    target: z.literal('kademe-satiri'),
    ...katalogEkTemel,
    tierNo: z.int().min(1).max(20),
    fromCount: z.int().min(1),
    /** Open-ended without it. */
    toCount: orNone(z.int().min(1)),
    rateText: rateSchema,
    capMinor: nullableMinor,
  })
  .superRefine(({ fromCount, toCount }, issues) => {
    // Equal bounds are allowed: 3 to 3 is a tier of exactly one project. 3 to 2 is refused, with
    // the message placed on `toCount`. Null has to be ruled out first, because JavaScript compares
    // it as 0 and would turn down an open-ended tier.
    if (toCount !== null && toCount < fromCount)
      issueAt(issues, ['toCount'], 'Son proje sırası ilk proje sırasından küçük olamaz.');
  });

/**
 * A missing `requirement` becomes 'zorunlu'; null doesn't trigger the default and fails the enum.
 * Unlike a criterion or a term, this shape carries no `verification`.
 */
const documentRequirement = z.object({
  target: z.literal('belge'),
  ...katalogEkTemel,
  phase: z.enum(DOC_PHASES),
  code,
  label,
  requirement: z.enum(DOC_REQUIREMENTS).default('zorunlu'),
  conditionText: optionalText(600),
  templateVersion: optionalText(200),
  officialUrl: optionalText(500),
  sourceRef: optionalText(300),
  accessedOn: optionalDate,
});

const criterion = z.object({
  target: z.literal('olcut'),
  ...katalogEkTemel,
  code,
  kind: z.enum(CRITERION_KINDS),
  label,
  paramText: optionalText(200),
  /** What, when true of an applicant, frees it from the criterion. */
  exceptionFact: optionalText(60),
  exceptionText: optionalText(500),
  sourceRef: optionalText(300),
  verification: verificationInput,
});

/**
 * `element` and `supportKind` are the texts that have to be filled in; the figures may be none, so
 * a term can be recorded from a note alone. The cap's currency is a separate field, and nothing
 * here ties it to `capMinor`.
 */
const supportTerm = z.object({
  target: z.literal('kosul'),
  ...katalogEkTemel,
  element: z.string().trim().min(3).max(200),
  supportKind: z.string().trim().min(3).max(40),
  rateText: optionalRate,
  multiplierText: optionalText(20),
  capMinor: nullableMinor,
  capCurrency: orNone(currencySchema),
  lowerLimitMinor: nullableMinor,
  termMonths: months(600),
  durationMonths: months(1200),
  scoreText: optionalText(300),
  noteText: optionalText(600),
  sourceRef: optionalText(300),
  verification: verificationInput,
});

/**
 * Spreads updateFields and not katalogEkTemel: a deadline belongs to a call, and a `versionId`
 * sent with it is dropped by z.object as an unknown key.
 */
const callDeadline = z.object({
  target: z.literal('son-tarih'),
  ...updateFields,
  callId: idSchema,
  kind: z.enum(TKD_DEADLINE_KINDS),
  dueOn: requiredDate('Tarih GG.AA.YYYY biçiminde seçilmelidir.'),
  label: optionalText(200),
  sourceRef: optionalText(300),
});

/**
 * `target` decides which shape is checked, so a mistake is reported against that shape and not
 * against all six. `auditFields` is a union too: `tierNo` exists for a tier row, `callId` for a
 * deadline.
 */
export const destekKatalogEkKaydet = defineProcedure({
  name: 'destekKatalog.ekKaydet',
  description:
    'Program sürümünün kademe kuralını, kademe satırını, belge şartını, başvuru ölçütünü ya da destek koşulunu veya bir çağrının son tarihini ekler ya da günceller. Doğrulanmamış kayıt hesapta kullanılmaz.',
  input: z.discriminatedUnion('target', [
    tierRule,
    tierRow,
    documentRequirement,
    criterion,
    supportTerm,
    callDeadline,
  ]),
  output: z.object({ ok: z.literal(true), id: z.string() }),
  permission: 'approveParameter',
  module: 'tesvik',
  audit: true,
  periodExempt: CATALOG_EXEMPT,
  auditFields: ['target', 'id', 'versionId', 'callId', 'kind', 'tierNo'],
});

/**
 * These have to match the `target` literals of the six shapes above. Nothing links the two, so a
 * kind added to the union but not here could be saved yet not archived.
 */
export const DESTEK_CATALOG_DETAILS = [
  'kademe',
  'kademe-satiri',
  'belge',
  'olcut',
  'kosul',
  'son-tarih',
] as const;
export type DestekCatalogDetail = (typeof DESTEK_CATALOG_DETAILS)[number];

export const destekKatalogEkDurum = defineProcedure({
  name: 'destekKatalog.ekDurum',
  description:
    'Program kartının bir kaydını (kademe, belge, ölçüt, koşul ya da son tarih) arşive alır veya yeniden etkinleştirir.',
  input: z.object({
    target: z.enum(DESTEK_CATALOG_DETAILS),
    id: idSchema,
    version: versionSchema,
    status: recordStatusSchema,
    reason: reasonSchema,
  }),
  output: z.object({ ok: z.literal(true) }),
  permission: 'approveParameter',
  module: 'tesvik',
  audit: true,
  periodExempt: CATALOG_EXEMPT,
  auditFields: ['target', 'id', 'status'],
});

/**
 * Base of the stored entries that hang on a version. Deadlines extend supportRecordSchema
 * directly, as they carry `callId` instead.
 */
const ofVersion = supportRecordSchema.extend({ versionId: z.string() });
const verification = z.enum(VERIFICATION_STATES);

/**
 * The two code lists come back as arrays, although a save takes each of them as one text. A form
 * that edits the rule has to join them before sending them back.
 */
export const kademeKuraliSchema = ofVersion.extend({
  appliesFrom: nullableText,
  countFromDate: nullableText,
  excludedProgramCodes: z.array(z.string()),
  supplierOnlyProgramCodes: z.array(z.string()),
  sourceRef: nullableText,
  documentVersion: nullableText,
  accessedOn: nullableText,
  verification,
});
export const kademeSatiriSchema = ofVersion.extend({
  tierNo: z.int(),
  fromCount: z.int(),
  toCount: nullableInt,
  rateText: z.string(),
  capMinor: nullableInt,
});
export const belgeSartiSchema = ofVersion.extend({
  phase: z.enum(DOC_PHASES),
  code: z.string(),
  label: z.string(),
  requirement: z.enum(DOC_REQUIREMENTS),
  conditionText: nullableText,
  templateVersion: nullableText,
  officialUrl: nullableText,
  sourceRef: nullableText,
  accessedOn: nullableText,
});
export const olcutSchema = ofVersion.extend({
  code: z.string(),
  kind: z.enum(CRITERION_KINDS),
  label: z.string(),
  paramText: nullableText,
  exceptionFact: nullableText,
  exceptionText: nullableText,
  sourceRef: nullableText,
  verification,
});
export const kosulSchema = ofVersion.extend({
  element: z.string(),
  supportKind: z.string(),
  rateText: nullableText,
  multiplierText: nullableText,
  capMinor: nullableInt,
  capCurrency: nullableText,
  lowerLimitMinor: nullableInt,
  termMonths: nullableInt,
  durationMonths: nullableInt,
  scoreText: nullableText,
  noteText: nullableText,
  sourceRef: nullableText,
  verification,
});
/**
 * `daysLeft` and `message` have no counterpart in the save input: they are worked out for the
 * answer and go stale when the day changes.
 */
export const sonTarihSchema = supportRecordSchema.extend({
  callId: z.string(),
  kind: z.enum(TKD_DEADLINE_KINDS),
  dueOn: z.string(),
  label: nullableText,
  sourceRef: nullableText,
  /** Of today: negative once it has passed. */
  daysLeft: nullableInt,
  message: z.string(),
});

/**
 * There is at most one tier rule, hence null when the version has none, while the lists are empty
 * in that case. Deadlines are grouped with their call, so a client needn't match them by `callId`.
 */
export const surumKartiSchema = z.object({
  version: destekSurumSchema,
  sourceState: z.enum(SOURCE_STATES),
  tierRule: kademeKuraliSchema.nullable(),
  tiers: z.array(kademeSatiriSchema),
  documents: z.array(belgeSartiSchema),
  criteria: z.array(olcutSchema),
  terms: z.array(kosulSchema),
  calls: z.array(z.object({ call: destekCagriSchema, deadlines: z.array(sonTarihSchema) })),
});
export type SurumKarti = z.output<typeof surumKartiSchema>;

/**
 * `state` sums up the whole programme with a reason to show beside it, whereas `sourceState` is
 * given for each version, so two versions of one card may differ.
 */
export const programKartiSchema = z.object({
  program: destekProgramSchema,
  institutionGroup: z.enum(INSTITUTION_GROUPS).nullable(),
  applicantTypes: z.array(z.string()),
  state: z.object({
    openForApplication: z.boolean(),
    tone: z.enum(CARD_TONES),
    label: z.string(),
    reason: z.string(),
  }),
  versions: z.array(surumKartiSchema),
  benefitNature: nullableText,
  warnings: z.array(z.string()),
});
export type ProgramKarti = z.output<typeof programKartiSchema>;

export const destekKatalogKartlar = defineProcedure({
  name: 'destekKatalog.kartlar',
  description:
    'Destek programlarını kart kart verir: çağrısı açık mı, kaynağı doğrulanmış mı, oranları, belgeleri, ölçütleri, koşulları ve son tarihleri.',
  input: z.object({
    includeArchived: z.boolean().default(false),
    institutionGroup: z.enum(INSTITUTION_GROUPS).optional(),
    applicantType: z.string().trim().min(1).max(200).optional(),
  }),
  output: z.object({
    asOf: z.string(),
    headline: z.string(),
    attention: z.array(z.string()),
    cards: z.array(programKartiSchema),
    /** Whoever may apply to any programme of the catalogue: the choices of the filter. */
    applicantTypes: z.array(z.string()),
  }),
  permission: 'read',
  module: 'tesvik',
});
