/*
 * Describes the records that an incentive evaluation rests on: the catalogue, workplaces,
 * employees, answers to conditions and entitled months. A company's workplace comes first; its id
 * then scopes the employees and answers, and an entitlement hangs on an employee. Saving an answer
 * or an entitlement takes no id, while workplaces and employees are edited by theirs. Archiving
 * goes through one operation for all four kinds of record. The read and write settings and the
 * incentive key defined here also serve the monthly contracts.
 */
import { z } from 'zod';
import { expiredIncentivesSchema } from '../../bordro/tesvik/results.ts';
import { INCENTIVE_GROUPS } from '../../bordro/uygunluk/catalog.ts';
import { ANSWERS, CATALOG_STATUSES, HAZARD_CLASSES } from '../../bordro/uygunluk/labels.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  isoDateSchema,
  monthSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';
import { MOST_STAFF_ROWS } from './inputs.ts';

/**
 * Without "as const" both values would widen to string and no longer fit the module and permission
 * types of a contract once spread.
 */
export const sgkRead = { module: 'uyum', permission: 'read' } as const;
/**
 * No period function is given, so the exemption states why there is no month to check. It holds
 * only while these writes leave accounting amounts alone; an operation that changes them needs
 * other settings.
 */
export const sgkWrite = {
  module: 'uyum',
  permission: 'edit',
  audit: true,
  periodExempt: 'SGK teşvik değerlendirmesi bir ön çalışmadır; muhasebe tutarını değiştirmez.',
} as const;

/**
 * The base of the stored records below; each adds its own fields to the id and the common record
 * data.
 */
const record = recordMetaSchema.extend({ id: z.string() });
const statusSchema = z.enum(['aktif', 'arsiv']);
const ofWorkplace = z.object({ workplaceId: idSchema });
/** Without an id, a new record. */
const edited = { id: idSchema.optional(), version: versionSchema.optional() };
/**
 * Only the length is checked, so a key that passes may still be absent from the catalogue.
 */
export const incentiveKeySchema = z.string().min(1).max(60);

/**
 * The start of validity is required while the end may be null, so a reader must allow for an
 * incentive without an end date. Conditions are told apart by scope, those of the workplace and
 * those of a single employee, and a flag marks the automatic ones. What stands under information
 * has no id and so can't be answered.
 */
const catalogRowSchema = z.object({
  key: z.string(),
  bildirgeKodu: nullableText,
  kanun: z.string(),
  name: z.string(),
  group: z.enum(INCENTIVE_GROUPS),
  status: z.enum(CATALOG_STATUSES),
  statusLabel: z.string(),
  validFrom: z.string(),
  validTo: nullableText,
  hireWindowText: nullableText,
  durationKind: z.enum(['suresiz', 'sabit', 'degisken']),
  durationText: z.string(),
  verificationNote: z.string(),
  detayDogrulandi: z.boolean(),
  birlikteUygulamaDogrulandi: z.boolean(),
  /** Conditions that nobody answers. */
  information: z.array(z.string()),
  conditions: z.array(
    z.object({ id: z.string(), text: z.string(), scope: z.enum(['isyeri', 'calisan']), auto: z.boolean() }),
  ),
});
export type CatalogRow = z.output<typeof catalogRowSchema>;

/**
 * The date may be left out of the question but is required in the answer, so the caller learns for
 * which day the statuses hold.
 */
export const sgkKatalog = defineProcedure({
  name: 'sgkTesvik.katalog',
  description: 'Programın bildiği SGK teşviklerini, şartlarını ve verilen tarihteki durumlarını verir.',
  input: z.object({ asOf: isoDateSchema.optional() }),
  output: z.object({
    asOf: z.string(),
    listUrl: z.string(),
    listCheckedOn: z.string(),
    items: z.array(catalogRowSchema),
    expired: expiredIncentivesSchema,
  }),
  ...sgkRead,
});

/**
 * The two baseline averages are whole numbers of hundredths, as X100 says: an average of 12.75
 * insured is stored as 1275. Divide by 100 before showing them or comparing them with a head
 * count. Null means that no average is known, which is not an average of zero.
 */
const workplaceSchema = record.extend({
  companyId: z.string(),
  status: statusSchema,
  name: z.string(),
  registryNo: nullableText,
  naceCode: nullableText,
  manufacturing: z.boolean(),
  hazardClass: z.enum(HAZARD_CLASSES).nullable(),
  establishedOn: nullableText,
  baselineSixMonthAvgX100: z.int().nullable(),
  baselinePriorYearAvgX100: z.int().nullable(),
});
export type SgkWorkplace = z.output<typeof workplaceSchema>;

/**
 * Archived workplaces must be asked for; the default leaves them out.
 */
export const sgkIsyerleri = defineProcedure({
  name: 'sgkTesvik.isyerleri',
  description: 'Şirketin SGK işyerlerini listeler.',
  input: z.object({ companyId: idSchema, includeArchived: z.boolean().default(false) }),
  output: z.array(workplaceSchema),
  ...sgkRead,
});

/**
 * Hundredths again, so the limit of 100,000,000 allows an average of one million insured, the same
 * ceiling as the insured count of a monthly evaluation.
 */
const averageX100 = orNone(z.int().min(0).max(100_000_000, 'Ortalama sigortalı sayısı çok büyük.'));

/**
 * Sending id and version edits a workplace; sending neither adds one. The name is trimmed before
 * its length is checked, so blanks alone are refused. Leaving out the manufacturing flag sends
 * false and not "unchanged", so an edit has to repeat it.
 */
export const sgkIsyeriKaydet = defineProcedure({
  name: 'sgkTesvik.isyeriKaydet',
  description: 'Bir SGK işyeri ekler veya günceller.',
  input: z.object({
    companyId: idSchema,
    ...edited,
    name: z.string().trim().min(1, 'İşyerinin adını yazın.').max(200),
    registryNo: optionalText(60),
    naceCode: optionalText(12),
    manufacturing: z.boolean().default(false),
    hazardClass: orNone(z.enum(HAZARD_CLASSES)),
    establishedOn: optionalDate,
    baselineSixMonthAvgX100: averageX100,
    baselinePriorYearAvgX100: averageX100,
    /** Whose averages these are, where an earlier month's are put right; an empty one then stays as it was. */
    averagesMonth: orNone(monthSchema),
  }),
  output: workplaceSchema,
  ...sgkWrite,
});

/**
 * Disability has three states: yes, no and null for not entered. Testing it for truth alone would
 * merge the last two.
 */
const employeeSchema = record.extend({
  companyId: z.string(),
  workplaceId: z.string(),
  status: statusSchema,
  code: z.string(),
  displayName: nullableText,
  birthDate: nullableText,
  hireDate: nullableText,
  exitDate: nullableText,
  disabled: z.boolean().nullable(),
});
export type SgkEmployee = z.output<typeof employeeSchema>;

/**
 * The date order is checked only when both dates are given, so an exit date alone passes. With a
 * hire date of 2024-05-10, an exit on 2024-05-09 is refused and one on 2024-05-10 accepted. The
 * error is tied to the exit date, where a form can show it.
 */
export const employeeInputSchema = z
  .object({
    code: z
      .string()
      .trim()
      .min(1, 'Çalışan kodunu yazın.')
      .max(60, 'Çalışan kodu en fazla 60 karakter olabilir.'),
    displayName: optionalText(200),
    birthDate: optionalDate,
    hireDate: optionalDate,
    exitDate: optionalDate,
    /** None: not entered. */
    disabled: orNone(z.boolean()),
  })
  .refine(({ hireDate, exitDate }) => !hireDate || !exitDate || exitDate >= hireDate, {
    path: ['exitDate'],
    message: 'İşten çıkış tarihi işe giriş tarihinden önce olamaz.',
  });

/**
 * Lists one workplace's employees, without the archived unless they are asked for.
 */
export const sgkCalisanlar = defineProcedure({
  name: 'sgkTesvik.calisanlar',
  description: 'İşyerinin çalışanlarını listeler.',
  input: ofWorkplace.extend({ includeArchived: z.boolean().default(false) }),
  output: z.array(employeeSchema),
  ...sgkRead,
});

/**
 * safeExtend adds the workplace and the record fields without losing the date check of the
 * employee input.
 */
export const sgkCalisanKaydet = defineProcedure({
  name: 'sgkTesvik.calisanKaydet',
  description: 'İşyerine bir çalışan ekler veya onu günceller. Aynı kodla ikinci bir çalışanı reddeder.',
  input: employeeInputSchema.safeExtend({ workplaceId: idSchema, ...edited }),
  output: employeeSchema,
  ...sgkWrite,
});

/**
 * Rows pass the same schema as a single employee, so one row with a blank code or reversed dates
 * fails the whole request before anything is added; the error's path holds the row's index. An
 * empty list is refused as well. Codes that were skipped or returned are listed by name, so the
 * user can find them in his own list.
 */
export const sgkCalisanTopluAktar = defineProcedure({
  name: 'sgkTesvik.calisanTopluAktar',
  description:
    'Bir listenin çalışanlarını ekler; kodu kayıtlı olanların yalnız işten çıkış tarihini alır, yeniden işe girene yeni kayıt açar.',
  input: ofWorkplace.extend({
    rows: z
      .array(employeeInputSchema)
      .min(1)
      .max(MOST_STAFF_ROWS, `Bir seferde en çok ${MOST_STAFF_ROWS} çalışan aktarılır.`),
  }),
  output: z.object({
    added: z.int(),
    left: z.int(),
    skippedCodes: z.array(z.string()),
    /** Hired again, which only someone who may archive their old records can take over. */
    returnedCodes: z.array(z.string()),
  }),
  ...sgkWrite,
});

/**
 * A null employee marks an answer given for the workplace itself, and a null period one that holds
 * for every month. Both must be read as "applies generally" and not as missing data.
 */
const assessmentSchema = record.extend({
  workplaceId: z.string(),
  employeeId: nullableText,
  criterionId: z.string(),
  answer: z.enum(ANSWERS),
  evidenceDoc: nullableText,
  evidenceDate: nullableText,
  periodKey: nullableText,
});
export type SgkAssessment = z.output<typeof assessmentSchema>;

export const sgkSartlar = defineProcedure({
  name: 'sgkTesvik.sartlar',
  description: 'İşyeri ve çalışanları için verilmiş şart cevaplarını listeler.',
  input: ofWorkplace,
  output: z.array(assessmentSchema),
  ...sgkRead,
});

/**
 * No id is taken: workplace, condition, employee and month together say which answer is meant. So
 * changing the month addresses another answer and doesn't move the old one.
 */
export const sgkSartKaydet = defineProcedure({
  name: 'sgkTesvik.sartKaydet',
  description: 'Bir şartın cevabını, bir ay veya her dönem için, dayanağıyla kaydeder.',
  input: ofWorkplace.extend({
    criterionId: z.string().max(70),
    employeeId: orNone(idSchema),
    periodKey: orNone(monthSchema),
    answer: z.enum(ANSWERS),
    evidenceDoc: optionalText(300),
    evidenceDate: optionalDate,
    version: versionSchema.optional(),
  }),
  output: assessmentSchema,
  ...sgkWrite,
});

/**
 * Both month counts are kept as entered, without subtracting: 24 entitled and 6 used before stay
 * 24 and 6. Whoever needs the remainder must take the earlier months off himself.
 */
const entitlementSchema = record.extend({
  employeeId: z.string(),
  incentiveKey: z.string(),
  entitledMonths: z.int(),
  usedBeforeMonths: z.int(),
  basisDoc: nullableText,
  basisDate: nullableText,
});
export type SgkEntitlement = z.output<typeof entitlementSchema>;

/**
 * Asked by workplace, but the rows carry only the employee's id, so the caller matches them with
 * the employee list.
 */
export const sgkHaklar = defineProcedure({
  name: 'sgkTesvik.haklar',
  description: 'İşyeri çalışanlarının hak ettiği yararlanma sürelerini listeler.',
  input: ofWorkplace,
  output: z.array(entitlementSchema),
  ...sgkRead,
});

/**
 * Shares the upper limit only. The min calls below return new schemas, so an entitlement can start
 * at 1 and the months used before at 0 without touching each other.
 */
const monthCount = z.int().max(600, 'Süre en çok 600 ay olabilir.');

/**
 * The employee and the incentive key name the entitlement, so no id is taken. Months used before
 * count as 0 when left out.
 */
export const sgkHakKaydet = defineProcedure({
  name: 'sgkTesvik.hakKaydet',
  description: 'Bir çalışanın bir teşvikten hak ettiği ve önceden kullandığı ay sayısını kaydeder.',
  input: z.object({
    employeeId: idSchema,
    incentiveKey: incentiveKeySchema,
    entitledMonths: monthCount.min(1),
    usedBeforeMonths: monthCount.min(0).default(0),
    basisDoc: optionalText(300),
    basisDate: optionalDate,
    version: versionSchema.optional(),
  }),
  output: entitlementSchema,
  ...sgkWrite,
});

/**
 * The target says which kind of record the id belongs to, since the id alone doesn't. The version
 * is required here, unlike when saving, because only an existing record can be archived. The
 * answer can only be true, so a refusal has to come as an error.
 */
export const sgkArsivle = defineProcedure({
  name: 'sgkTesvik.arsivle',
  description: 'Bir işyerini, çalışanı, şart cevabını veya süre kaydını gerekçeyle arşive alır.',
  input: z.object({
    target: z.enum(['isyeri', 'calisan', 'sart', 'hak']),
    id: idSchema,
    version: versionSchema,
    reason: reasonSchema,
  }),
  output: z.object({ ok: z.literal(true) }),
  ...sgkWrite,
});

/**
 * Only what is listed here reaches the joined payroll operations; a contract defined above but not
 * added stays out of them.
 */
export const sgkKayitContracts = [
  sgkKatalog,
  sgkIsyerleri,
  sgkIsyeriKaydet,
  sgkCalisanlar,
  sgkCalisanKaydet,
  sgkCalisanTopluAktar,
  sgkSartlar,
  sgkSartKaydet,
  sgkHaklar,
  sgkHakKaydet,
  sgkArsivle,
] as const;
