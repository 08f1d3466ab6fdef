/*
 * Declares the saves that build up a technology zone project: its registration, dated life cycle
 * events, approved activities and intellectual property rights, and one procedure that archives or
 * restores such records. The registration comes first, because an event names it by registrationId
 * and carries its version. Activities and rights refer to the project itself through projectId.
 * Stage and event dates appear in the registration's output but not in its save input, so they
 * move through events. Date pairs and the expense ratio are checked after the single fields have
 * been parsed.
 */
import { z } from 'zod';
import { qualifiedRatio } from '../../../tesvik/teknokent/keys.ts';
import {
  TGB_ACTIVITY_KINDS,
  TGB_EVENT_KINDS,
  TGB_IP_STATUSES,
  TGB_IP_TYPES,
  TGB_REFEREE_RESULTS,
  TGB_STAGES,
  TGB_TARGETS,
} from '../../../tesvik/teknokent/records.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  requiredDate,
  versionSchema,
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

/**
 * Trimming comes before the length checks, so " A " counts as one character and is refused. The
 * same message serves a missing value and one that is too short; a text over 200 characters gets
 * the library's own message.
 */
const name = (message: string) => z.string(message).trim().min(2, message).max(200);

/**
 * Holds the current state of a registration next to the details typed by the user. refereeResult
 * and the stage dates are nullable because a project may not have reached those steps yet.
 */
export const tgbKayitSchema = supportRecordSchema.extend({
  companyId: z.string(),
  projectId: z.string(),
  workplaceId: nullableText,
  zoneName: z.string(),
  managerCompany: z.string(),
  managerRef: nullableText,
  startDate: nullableText,
  plannedEndDate: nullableText,
  stage: z.enum(TGB_STAGES),
  applicationDate: nullableText,
  applicationRef: nullableText,
  refereeResult: z.enum(TGB_REFEREE_RESULTS).nullable(),
  refereeDate: nullableText,
  refereeRef: nullableText,
  acceptanceRef: nullableText,
  acceptanceDate: nullableText,
  extendedEndDate: nullableText,
  closeDate: nullableText,
  exitDate: nullableText,
  exitRef: nullableText,
  cancelDate: nullableText,
});

/**
 * The input has no stage and no acceptance, extension, closing, exit or cancellation field. Adding
 * one here would open a second way to change what events are meant to change. applicationRef can
 * be edited here, while applicationDate cannot.
 */
export const teknokentKabulKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.kabulKaydet',
  description:
    'Bir destek projesinin bölge kaydını açar ya da günceller. Aşama ve olay tarihleri yalnız olaylarla değişir.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      projectId: idSchema,
      workplaceId: idOrNull,
      zoneName: name('Bölgenin adını yazın.'),
      managerCompany: name('Yönetici şirketin adını yazın.'),
      managerRef: optionalText(120),
      applicationRef: optionalText(120),
      startDate: optionalDate,
      plannedEndDate: optionalDate,
    })
    .superRefine(({ startDate, plannedEndDate }, issues) => {
      // Both dates are optional, so the order is tested only when both are given. The same day for
      // start and end passes; 2025-03-01 with 2025-02-28 is refused on plannedEndDate.
      if (startDate && plannedEndDate && plannedEndDate < startDate)
        issueAt(issues, ['plannedEndDate'], 'Planlanan bitiş başlangıçtan önce olamaz.');
    }),
  output: tgbKayitSchema,
  auditFields: ['companyId', 'id', 'projectId', 'zoneName'],
});

/**
 * refereeResult and newEndDate concern particular kinds of event and are null on the others, so a
 * reader should look at kind first.
 */
export const tgbOlaySchema = supportRecordSchema.extend({
  companyId: z.string(),
  registrationId: z.string(),
  kind: z.enum(TGB_EVENT_KINDS),
  eventDate: z.string(),
  ref: nullableText,
  refereeResult: z.enum(TGB_REFEREE_RESULTS).nullable(),
  newEndDate: nullableText,
});

/**
 * There is no id, so this call adds an event and cannot rewrite one. The required version is that
 * of the registration, which the event changes; the answer returns the registration again so that
 * the next event can start from its current version. ref, refereeResult, newEndDate and note are
 * optional for every kind at this level, so the input schema alone does not enforce the demands
 * named in the description. Warnings accompany a saved event and do not refuse it.
 */
export const teknokentOlayEkle = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.olayEkle',
  description:
    'Projenin yaşam döngüsüne tarihli bir olay ekler. Kabul için onay numarası, iptal için gerekçe gerekir.',
  input: z.object({
    ...companyInput,
    registrationId: idSchema,
    version: versionSchema,
    kind: z.enum(TGB_EVENT_KINDS),
    eventDate: requiredDate('Olay tarihini seçin.'),
    ref: optionalText(120),
    refereeResult: orNone(z.enum(TGB_REFEREE_RESULTS)),
    newEndDate: optionalDate,
    note: optionalText(1000),
  }),
  output: z.object({
    registration: tgbKayitSchema,
    event: tgbOlaySchema,
    warnings: z.array(z.string()),
  }),
  auditFields: ['companyId', 'registrationId', 'kind', 'eventDate'],
});

export const tgbFaaliyetSchema = supportRecordSchema.extend({
  companyId: z.string(),
  projectId: z.string(),
  name: z.string(),
  kind: z.enum(TGB_ACTIVITY_KINDS),
  basisRef: nullableText,
  approvedOn: nullableText,
  validFrom: nullableText,
  validTo: nullableText,
});

/**
 * Without a kind the record is saved as 'urun'. A revenue assessment can later name this record
 * through activityId.
 */
export const teknokentFaaliyetKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.faaliyetKaydet',
  description: 'Kabul belgesinde yer alan bir ürünü ya da faaliyeti kaydeder; gelirler buna bağlanır.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      projectId: idSchema,
      name: name('Adı yazın.'),
      kind: z.enum(TGB_ACTIVITY_KINDS).default('urun'),
      basisRef: optionalText(300),
      approvedOn: optionalDate,
      validFrom: optionalDate,
      validTo: optionalDate,
    })
    .superRefine(({ validFrom, validTo }, issues) => {
      // A missing end leaves the validity open, so only a complete pair is compared, and a
      // validity of one day passes.
      if (validFrom && validTo && validTo < validFrom)
        issueAt(issues, ['validTo'], 'Geçerlilik bitişi başlangıçtan önce olamaz.');
    }),
  output: tgbFaaliyetSchema,
  auditFields: ['companyId', 'id', 'projectId', 'kind'],
});

/**
 * The ratio is kept as text next to the two expense amounts it relates to, and each of the three
 * may be null on its own. The project view extends this record with a computed ratio and a note.
 */
export const tgbFikriHakSchema = supportRecordSchema.extend({
  companyId: z.string(),
  projectId: z.string(),
  title: z.string(),
  rightType: z.enum(TGB_IP_TYPES),
  ipStatus: z.enum(TGB_IP_STATUSES),
  applicationDate: nullableText,
  applicationNo: nullableText,
  registrationDate: nullableText,
  registrationNo: nullableText,
  notificationDate: nullableText,
  notificationRef: nullableText,
  periodFrom: nullableText,
  periodTo: nullableText,
  ratioRequired: z.boolean(),
  ratioText: nullableText,
  qualifiedExpenseMinor: nullableInt,
  totalExpenseMinor: nullableInt,
  basisRef: nullableText,
});

/**
 * ratioRequired defaults to true, so a right is exempt from needing a ratio only when the caller
 * says so. rightType and ipStatus have no default and must be chosen.
 */
export const teknokentFikriHakKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.fikriHakKaydet',
  description:
    'Projenin bir fikrî hakkını, tescilini ve gelirini sınırlayan nitelikli harcama oranını kaydeder.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      projectId: idSchema,
      title: name('Hakkın adını yazın.'),
      rightType: z.enum(TGB_IP_TYPES),
      ipStatus: z.enum(TGB_IP_STATUSES),
      applicationDate: optionalDate,
      applicationNo: optionalText(120),
      registrationDate: optionalDate,
      registrationNo: optionalText(120),
      notificationDate: optionalDate,
      notificationRef: optionalText(120),
      periodFrom: optionalDate,
      periodTo: optionalDate,
      ratioRequired: z.boolean().default(true),
      ratioText: optionalText(20),
      qualifiedExpenseMinor: nullableMinor,
      totalExpenseMinor: nullableMinor,
      basisRef: optionalText(300),
    })
    .superRefine(({ periodFrom, periodTo, ratioText, ...expenses }, issues) => {
      // Without ratioText the empty object leaves message undefined and nothing is checked, even
      // if both amounts were entered. With it, qualifiedRatio judges the text together with the
      // rest of the input; expenses holds all remaining fields, not just the two amounts.
      const { message } = ratioText ? qualifiedRatio({ ratioText, ...expenses }) : {};
      // The issue goes to ratioText even when the message concerns the amounts, because the ratio
      // is what started the check.
      if (message) issueAt(issues, ['ratioText'], message);
      // Runs whether or not the ratio failed, so one attempt can report both problems.
      if (periodFrom && periodTo && periodTo < periodFrom)
        issueAt(issues, ['periodTo'], 'İzlenen dönemin bitişi başlangıcından önce olamaz.');
    }),
  output: tgbFikriHakSchema,
  auditFields: ['companyId', 'id', 'projectId', 'ipStatus'],
});

/**
 * The id has meaning only together with target, which tells the kind of record. The answer carries
 * no record, so a caller that goes on editing must read the new version first.
 */
export const teknokentDurumDegistir = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.durumDegistir',
  description: 'Bir teknokent kaydını gerekçesiyle arşive alır ya da yeniden etkinleştirir.',
  input: statusInput(TGB_TARGETS),
  output: z.object({ ok: z.literal(true) }),
  auditFields: ['companyId', 'id', 'target', 'status'],
});
