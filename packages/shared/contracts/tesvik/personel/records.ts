// The R&D staff of a company, with what each person is, works on and did day by day.
import { z } from 'zod';
import {
  ARGE_APPROVAL_STATES,
  ARGE_EDUCATION_LEVELS,
  ARGE_MINUTES_PER_DAY,
  ARGE_PATHWAYS,
  ARGE_ROLES,
  ARGE_STAFF_TARGETS,
  ARGE_TIME_CATEGORIES,
} from '../../../tesvik/personel/records.ts';
import { defineProcedure } from '../../define.ts';
import {
  idSchema,
  monthSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  requiredDate,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  companyInput,
  idOrNull,
  nullableInt,
  SUPPORT_WRITE,
  statusInput,
  supportRecordSchema,
  updateFields,
} from '../records.ts';

const READ = { permission: 'read', module: 'tesvik' } as const;
/**
 * Base shapes in two steps: what belongs to a company, then what also belongs to one person. The
 * person record extends the first; statuses, assignments and days extend the second.
 */
const ofCompany = supportRecordSchema.extend({ companyId: z.string() });
const ofPerson = ofCompany.extend({ personnelId: z.string() });
/**
 * Both ids travel together in each request about one person, which lets a handler check that the
 * person belongs to the company named.
 */
const personInput = { ...companyInput, personnelId: idSchema };
/**
 * Three answers on input: yes, no, or none given. The matching output fields are nullable
 * booleans.
 */
const optionalYesNo = orNone(z.boolean());
const note = optionalText(1000);

const END_BEFORE_START = 'Bitiş tarihi başlangıç tarihinden önce olamaz.';

/**
 * The upper limit comes from the rule's `value`, so the check and the message below follow it when
 * it changes.
 */
const mostMinutes = ARGE_MINUTES_PER_DAY.value;
/**
 * Makes a schema for a length of time within one day, with the label worked into the messages. A
 * value of 7.5 gets the whole-number message, 0 gets the range message and 480 passes. Zero is
 * refused, so "no time" cannot be recorded as a row of 0 minutes; wrap the schema in orNone where
 * the field may be empty.
 */
const minutesOfDay = (label: string) => {
  // Built once because both ends of the range answer with the same sentence.
  const range = `${label} 1 ile ${mostMinutes} dakika arasında olmalıdır.`;
  return z
    .int(`${label} dakika cinsinden tam sayı olmalıdır (örneğin 8 saat için 480).`)
    .min(1, range)
    .max(mostMinutes, range);
};

/**
 * workplaceName is there for display: saving takes workplaceId alone. informatics may be null, so
 * treat it as unknown and not as false.
 */
export const argePersonelSchema = ofCompany.extend({
  personRef: z.string(),
  displayName: nullableText,
  pathway: z.enum(ARGE_PATHWAYS),
  workplaceId: nullableText,
  workplaceName: nullableText,
  sgkEmployeeId: nullableText,
  hireDate: nullableText,
  exitDate: nullableText,
  dailyNormalMinutes: nullableInt,
  informatics: z.boolean().nullable(),
  informaticsFrom: nullableText,
});

/**
 * One period of a person's status. validFrom is always there, while a null validTo leaves the end
 * open. The dates of the programme area are a second, separate period and may both be null.
 */
export const argeStatuSchema = ofPerson.extend({
  validFrom: z.string(),
  validTo: nullableText,
  role: z.enum(ARGE_ROLES),
  roleDocRef: nullableText,
  roleDocDate: nullableText,
  educationLevel: z.enum(ARGE_EDUCATION_LEVELS).nullable(),
  diplomaField: nullableText,
  programAreaOk: z.boolean().nullable(),
  programAreaName: nullableText,
  programAreaValidFrom: nullableText,
  programAreaValidTo: nullableText,
  dailyNormalMinutes: nullableInt,
});
export type ArgeStatusu = z.output<typeof argeStatuSchema>;

/**
 * Unlike a status period, an assignment may lack its start as well as its end, so code that
 * compares dates must handle null on both sides.
 */
export const argeGorevSchema = ofPerson.extend({
  projectId: z.string(),
  projectLabel: nullableText,
  task: nullableText,
  validFrom: nullableText,
  validTo: nullableText,
});
export type ArgeGorevi = z.output<typeof argeGorevSchema>;

/**
 * One row is one entry of a day, not the whole day: a person can have several with different
 * categories. timeEntryId is missing from the save input, so a caller cannot choose that link.
 */
export const argeGunSchema = ofPerson.extend({
  workDate: z.string(),
  category: z.enum(ARGE_TIME_CATEGORIES),
  minutes: z.int(),
  projectId: nullableText,
  projectLabel: nullableText,
  workplaceId: nullableText,
  workplaceName: nullableText,
  timeEntryId: nullableText,
  approvalState: z.enum(ARGE_APPROVAL_STATES).nullable(),
  approvalRef: nullableText,
  approvalDate: nullableText,
  evidenceRef: nullableText,
});
export type ArgeGunu = z.output<typeof argeGunSchema>;

/**
 * Returns the people together with the choice lists for projects, workplaces and employees, so the
 * forms need no further request. `current` is null for a person with no status in the chosen
 * month; read the role only after testing for that.
 */
export const argeBordroPersonel = defineProcedure({
  ...READ,
  name: 'argeBordro.personel',
  description:
    'Şirketin Ar-Ge personelini seçilen aydaki statüsü ve eksik bilgileriyle, formların proje, işyeri ve çalışan listeleriyle verir.',
  input: z.object({ ...companyInput, period: monthSchema, includeArchived: z.boolean().default(false) }),
  output: z.object({
    people: z.array(
      argePersonelSchema.extend({
        /** In force in the month. */
        current: argeStatuSchema.nullable(),
        /** What the calculations will ask for. */
        missing: z.array(z.string()),
      }),
    ),
    projects: z.array(
      z.object({ id: z.string(), code: z.string(), title: z.string(), accepted: z.boolean() }),
    ),
    workplaces: z.array(z.object({ id: z.string(), name: z.string() })),
    employees: z.array(z.object({ id: z.string(), label: z.string() })),
  }),
});
export type ArgePersonelView = z.output<typeof argeBordroPersonel.output>;

/**
 * Takes no month, so it returns the person's history of periods and assignments. Archived rows
 * come only when asked for.
 */
export const argeBordroKisi = defineProcedure({
  ...READ,
  name: 'argeBordro.kisi',
  description: 'Bir Ar-Ge personelinin statü kayıtlarını ve proje görevlerini verir.',
  input: z.object({ ...personInput, includeArchived: z.boolean().default(false) }),
  output: z.object({ statuses: z.array(argeStatuSchema), assignments: z.array(argeGorevSchema) }),
});

export const argeBordroGunler = defineProcedure({
  ...READ,
  name: 'argeBordro.gunler',
  description: 'Bir Ar-Ge personelinin bir aydaki süre kayıtlarını gün gün verir.',
  input: z.object({ ...personInput, period: monthSchema, includeArchived: z.boolean().default(false) }),
  output: z.object({ records: z.array(argeGunSchema) }),
});

/**
 * The code is trimmed before its length is tested, so " A12 " is saved as "A12" and blanks alone
 * are refused. That a code stays fixed once time is recorded depends on other records and cannot
 * be checked by this schema.
 */
export const argeBordroPersonelKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'argeBordro.personelKaydet',
  description:
    'Ar-Ge personeli ekler ya da günceller. Süre kaydı olan personelin kodu değişmez; zaman kayıtları bu kodla eşleşir.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    personRef: z.string().trim().min(1, 'Personel kodunu yazın.').max(60),
    displayName: optionalText(160),
    pathway: z.enum(ARGE_PATHWAYS),
    workplaceId: idOrNull,
    sgkEmployeeId: idOrNull,
    hireDate: optionalDate,
    exitDate: optionalDate,
    dailyNormalMinutes: orNone(minutesOfDay('Günlük normal çalışma süresi')),
    informatics: optionalYesNo,
    informaticsFrom: optionalDate,
    note,
  }),
  output: argePersonelSchema,
  auditFields: ['companyId', 'id', 'personRef', 'pathway'],
});

/**
 * The object is refined as a whole because the rules compare two fields. Overlap with the person's
 * other periods is not tested here, as the schema sees one period at a time.
 */
export const argeBordroDurumKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'argeBordro.durumKaydet',
  description:
    'Personelin bir dönemdeki rolünü, diplomasını ve program alanını kaydeder. Aynı personelin dönemleri çakışamaz.',
  input: z
    .object({
      ...personInput,
      ...updateFields,
      validFrom: requiredDate('Başlangıç tarihini seçin.'),
      validTo: optionalDate,
      role: z.enum(ARGE_ROLES),
      roleDocRef: optionalText(120),
      roleDocDate: optionalDate,
      educationLevel: orNone(z.enum(ARGE_EDUCATION_LEVELS)),
      diplomaField: optionalText(160),
      programAreaOk: optionalYesNo,
      programAreaName: optionalText(160),
      programAreaValidFrom: optionalDate,
      programAreaValidTo: optionalDate,
      /** Where they differ from the person's own. */
      dailyNormalMinutes: orNone(minutesOfDay('Günlük normal çalışma süresi')),
      note,
    })
    .superRefine(({ validFrom, validTo, programAreaValidFrom, programAreaValidTo }, issues) => {
      // An empty end skips the test, and equal dates pass, so a period of a single day is allowed.
      // The comparison is date order only while dates are written year first with fixed width:
      // "2025-02-28" sorts before "2025-03-01".
      if (validTo && validTo < validFrom) issueAt(issues, ['validTo'], END_BEFORE_START);
      // Both dates are optional here, so the order is tested only when both are given. They are
      // compared with each other and not with the status period, which the area's dates may start
      // before or outlast.
      if (programAreaValidFrom && programAreaValidTo && programAreaValidTo < programAreaValidFrom)
        issueAt(issues, ['programAreaValidTo'], END_BEFORE_START);
    }),
  output: argeStatuSchema,
  auditFields: ['companyId', 'personnelId', 'id', 'role', 'validFrom'],
});

/**
 * The project is required and has to be a ULID, with its own message for an empty choice. The role
 * is no part of an assignment; it comes from the status period.
 */
export const argeBordroGorevKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'argeBordro.gorevKaydet',
  description: 'Personelin bir destek projesindeki görevini ekler ya da günceller.',
  input: z.object({
    ...personInput,
    ...updateFields,
    projectId: z.ulid('Projeyi seçin.'),
    task: optionalText(300),
    validFrom: optionalDate,
    validTo: optionalDate,
  }),
  output: argeGorevSchema,
  auditFields: ['companyId', 'personnelId', 'id', 'projectId'],
});

/**
 * The limit on `minutes` covers one entry. Two entries of 480 each pass here although they make
 * 960 for the day, so the daily total needs the day's other entries and is outside what this
 * schema can tell. Changing a saved day can also touch the project's time records, as the
 * description says, so an entry is not to be treated as standing alone.
 */
export const argeBordroGunKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'argeBordro.gunKaydet',
  description:
    'Bir günün süresini türüyle kaydeder. Projede geçen süre projenin zaman kayıtlarına da yazılır; bir günün toplamı 24 saati ve personelin günlük normal süresini aşamaz.',
  input: z.object({
    ...personInput,
    ...updateFields,
    workDate: requiredDate('Tarihi seçin.'),
    category: z.enum(ARGE_TIME_CATEGORIES),
    minutes: minutesOfDay('Süre'),
    projectId: idOrNull,
    workplaceId: idOrNull,
    approvalState: orNone(z.enum(ARGE_APPROVAL_STATES)),
    approvalRef: optionalText(120),
    approvalDate: optionalDate,
    evidenceRef: optionalText(300),
    note,
  }),
  output: argeGunSchema,
  auditFields: ['companyId', 'personnelId', 'id', 'workDate', 'category', 'minutes'],
});

/**
 * `target` tells which kind of staff record the id belongs to, and it goes into the audit fields
 * because the id alone would not show that.
 */
export const argeBordroDurumDegistir = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'argeBordro.durumDegistir',
  description:
    'Ar-Ge personelinin bir kaydını gerekçesiyle arşive alır ya da yeniden etkinleştirir. Bir desteğe tahsis edilmiş süre arşive alınmaz.',
  input: statusInput(ARGE_STAFF_TARGETS),
  output: z.object({ ok: z.literal(true) }),
  auditFields: ['companyId', 'id', 'target', 'status'],
});
