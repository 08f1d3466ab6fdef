/*
 * Contracts for the record of a research or design centre, its counted staff and the events in its
 * file. An input schema decides what a client may send, filling defaults before the checks between
 * fields run, and a record schema describes what comes back; views.ts extends the same record
 * schemas for its lists. Staff and events point to their centre through `centerId`, so the centre
 * has to be saved first. Archiving and restoring go through one status contract instead of one for
 * each kind of record.
 */
import { z } from 'zod';
import {
  ARGE_IND_CENTER_KINDS,
  ARGE_IND_CERTIFIED_PHASES,
  ARGE_IND_EDUCATION_LEVELS,
  ARGE_IND_EVENT_KINDS,
  ARGE_IND_FILE_PHASES,
  ARGE_IND_SEPARATION_STATES,
  ARGE_IND_STAFF_ROLES,
  ARGE_IND_TARGETS,
} from '../../../tesvik/arge/records.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, optionalDate, optionalText, orNone, requiredDate } from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  companyInput,
  idOrNull,
  PERIOD_EXEMPT,
  statusInput,
  supportRecordSchema,
  updateFields,
} from '../records.ts';

/**
 * Shared by the record and the input, so both accept the same roles. An empty array passes, and so
 * does a role listed twice.
 */
const roleListSchema = z.array(z.enum(ARGE_IND_STAFF_ROLES));

/**
 * The centre as it is returned. Dates are plain or nullable text here, because their format is
 * checked on the way in. The enums are checked again, so a stored value that has left its list
 * makes the output fail; rename one only together with the data.
 */
export const argeIndMerkezSchema = supportRecordSchema.extend({
  companyId: z.string(),
  workplaceId: nullableText,
  centerKind: z.enum(ARGE_IND_CENTER_KINDS),
  name: z.string(),
  filePhase: z.enum(ARGE_IND_FILE_PHASES),
  applicationDate: nullableText,
  applicationRef: nullableText,
  certificateRef: nullableText,
  certificateDate: nullableText,
  organizationNote: nullableText,
  physicalSeparation: z.enum(ARGE_IND_SEPARATION_STATES),
  functionalSeparation: z.enum(ARGE_IND_SEPARATION_STATES),
  sectorLabel: nullableText,
  staffParamCode: nullableText,
  regulationDate: nullableText,
  minimumRoles: roleListSchema,
  activityReportDueOn: nullableText,
  lastActivityReportOn: nullableText,
  lastAuditOn: nullableText,
  renewalDueOn: nullableText,
  suspendedOn: nullableText,
  cancelledOn: nullableText,
});

/**
 * The anchors make the whole code match: "AB" is too short, "Asgari_1" has small letters, and
 * "ASGARI_1" passes. The upper limit of 80 agrees with that of `staffParamCode` below.
 */
const PARAMETER_CODE = /^[A-Z0-9_]{3,80}$/;

/**
 * Permission, module and audit are written out here although they equal `WRITE`. That constant is
 * declared further down, and spreading it at this point would throw when the module loads. A
 * change to `WRITE` therefore has to be repeated here.
 */
export const argeIndMerkezKaydet = defineProcedure({
  name: 'argeInd.merkezKaydet',
  description:
    'Ar-Ge ya da tasarım merkezi dosyasını ekler veya günceller. Başvuru belge yerine geçmez; asgari personel sayısı seçilen yasal parametreden okunur.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      workplaceId: idOrNull,
      centerKind: z.enum(ARGE_IND_CENTER_KINDS),
      name: z.string().trim().min(2, 'Merkez adı en az 2 karakter olmalıdır.').max(160),
      filePhase: z.enum(ARGE_IND_FILE_PHASES).default('hazirlaniyor'),
      applicationDate: optionalDate,
      applicationRef: optionalText(120),
      certificateRef: optionalText(120),
      certificateDate: optionalDate,
      organizationNote: optionalText(1000),
      physicalSeparation: z.enum(ARGE_IND_SEPARATION_STATES).default('belirsiz'),
      functionalSeparation: z.enum(ARGE_IND_SEPARATION_STATES).default('belirsiz'),
      sectorLabel: optionalText(120),
      staffParamCode: optionalText(80),
      regulationDate: optionalDate,
      /** The staff that counts; without any nothing is compared. */
      minimumRoles: roleListSchema,
      activityReportDueOn: optionalDate,
      lastActivityReportOn: optionalDate,
      lastAuditOn: optionalDate,
      renewalDueOn: optionalDate,
      suspendedOn: optionalDate,
      cancelledOn: optionalDate,
    })
    .superRefine(({ filePhase, certificateRef, suspendedOn, cancelledOn, staffParamCode }, issues) => {
      // The checks in this block are independent, so one save can report several fields at once.
      // This one keeps an application from passing for a certificate: `applicationRef` doesn't
      // satisfy it, only `certificateRef` does.
      if (ARGE_IND_CERTIFIED_PHASES.includes(filePhase) && !certificateRef)
        issueAt(
          issues,
          ['certificateRef'],
          'Belgelendi ve sonraki aşamalar için merkez belge numarası yazılmalıdır; başvuru yapılmış olması belge anlamına gelmez.',
        );
      // The date is required by the phase and not the other way round. A centre that is active
      // again may keep its old `suspendedOn`.
      if (filePhase === 'askida' && !suspendedOn)
        issueAt(issues, ['suspendedOn'], 'Askı aşaması için askıya alma tarihi yazılmalıdır.');
      // As with suspension, a phase without its date is refused, while `cancelledOn` with another
      // phase isn't.
      if (filePhase === 'iptal' && !cancelledOn)
        issueAt(issues, ['cancelledOn'], 'İptal aşaması için iptal tarihi yazılmalıdır.');
      // A missing code is allowed and skips the pattern. Passing it doesn't prove that such a
      // parameter exists, only that the code is well formed.
      if (staffParamCode && !PARAMETER_CODE.test(staffParamCode))
        issueAt(
          issues,
          ['staffParamCode'],
          'Parametre kodu büyük harf, rakam ve alt çizgiden oluşmalıdır (ör. Parametreler ekranındaki kod).',
        );
    }),
  output: argeIndMerkezSchema,
  permission: 'edit',
  module: 'tesvik',
  audit: true,
  periodExempt: PERIOD_EXEMPT,
  auditFields: ['companyId', 'id', 'centerKind', 'filePhase'],
});

/**
 * `personRef` is the only thing here that identifies the person. `fte` stays text, so a share such
 * as "0.3333" isn't turned into a binary fraction on its way.
 */
export const argeIndPersonelSchema = supportRecordSchema.extend({
  companyId: z.string(),
  centerId: z.string(),
  personRef: z.string(),
  staffRole: z.enum(ARGE_IND_STAFF_ROLES),
  education: z.enum(ARGE_IND_EDUCATION_LEVELS),
  fte: nullableText,
  validFrom: nullableText,
  validTo: nullableText,
});

/**
 * Spread first in the contracts below, so a key that a contract sets itself would win. `as const`
 * keeps 'edit' and 'tesvik' as literal types instead of plain strings.
 */
const WRITE = { permission: 'edit', module: 'tesvik', audit: true, periodExempt: PERIOD_EXEMPT } as const;

/**
 * Up to four decimals with a point: "0", "0.5" and "1.0000" pass, while "1.2", ".5" and "0,5"
 * don't. "0" is a known share of nothing and differs from none, which means the share isn't known.
 */
const fte = orNone(
  z.string().regex(/^(0(\.\d{1,4})?|1(\.0{1,4})?)$/, 'Tam zaman eşdeğeri 0 ile 1 arasında olmalıdır.'),
);

export const argeIndMerkezPersonelKaydet = defineProcedure({
  ...WRITE,
  name: 'argeInd.merkezPersonelKaydet',
  description:
    'Merkezin asgari personel şartında sayılan bir görevlisini kaydeder. Yalnız personel kodu tutulur; bilinmeyen tam zaman eşdeğeri boş bırakılır.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      centerId: idSchema,
      personRef: z.string().trim().min(1, 'Personel kodunu yazın.').max(60),
      staffRole: z.enum(ARGE_IND_STAFF_ROLES),
      education: z.enum(ARGE_IND_EDUCATION_LEVELS).default('belirsiz'),
      fte,
      validFrom: optionalDate,
      validTo: optionalDate,
    })
    .superRefine(({ validFrom, validTo }, issues) => {
      // Dates are compared as text, which gives the right order only while they are written year
      // first with fixed widths. Equal dates pass, so a duty of one day is valid, and an open
      // start or end skips the check.
      if (validFrom && validTo && validTo < validFrom)
        issueAt(issues, ['validTo'], 'Görev bitişi başlangıçtan önce olamaz.');
    }),
  output: argeIndPersonelSchema,
  auditFields: ['companyId', 'id', 'centerId', 'staffRole'],
});

/**
 * The request carries a single `fte`, not one for each person, so people with different shares
 * need `argeIndMerkezPersonelKaydet` afterwards. `added` may be 0. No row id is returned, which is
 * why the audit names only the company and the centre.
 */
export const argeIndMerkezPersonelAl = defineProcedure({
  ...WRITE,
  name: 'argeInd.merkezPersonelAl',
  description:
    'Ar-Ge personeli kayıtlarında bugün görevli olup merkezde henüz sayılmayan kişileri merkeze ekler; personel kayıtları değişmez.',
  input: z.object({ ...companyInput, centerId: idSchema, fte }),
  output: z.object({ added: z.int() }),
  auditFields: ['companyId', 'centerId'],
});

/**
 * `eventDate` is required and `dueDate` may be null, since not every step has a deadline.
 */
export const argeIndOlaySchema = supportRecordSchema.extend({
  companyId: z.string(),
  centerId: z.string(),
  eventKind: z.enum(ARGE_IND_EVENT_KINDS),
  eventDate: z.string(),
  dueDate: nullableText,
  reference: nullableText,
  summary: z.string(),
  completed: z.boolean(),
});

/**
 * `completed` defaults to true, so a step still to be done must be sent with false explicitly. The
 * summary is trimmed before it is measured: "ab " counts as two characters and is refused.
 */
export const argeIndMerkezOlayKaydet = defineProcedure({
  ...WRITE,
  name: 'argeInd.merkezOlayKaydet',
  description: 'Merkez dosyasında atılan bir adımı kaydeder: başvuru, rapor, denetim, askı, iptal, yenileme.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    centerId: idSchema,
    eventKind: z.enum(ARGE_IND_EVENT_KINDS),
    eventDate: requiredDate('Tarihi seçin.'),
    dueDate: optionalDate,
    reference: optionalText(120),
    summary: z.string().trim().min(3, 'Özeti en az 3 karakterle yazın.').max(1000),
    completed: z.boolean().default(true),
  }),
  output: argeIndOlaySchema,
  auditFields: ['companyId', 'id', 'centerId', 'eventKind', 'eventDate'],
});

/**
 * `target` tells which kind of record the id belongs to. Because those kinds differ in shape, the
 * result is only a confirmation, and a client that shows the record has to read it again.
 */
export const argeIndDurumDegistir = defineProcedure({
  ...WRITE,
  name: 'argeInd.durumDegistir',
  description: 'Ar-Ge indiriminin bir kaydını gerekçesiyle arşive alır ya da yeniden etkinleştirir.',
  input: statusInput(ARGE_IND_TARGETS),
  output: z.object({ ok: z.literal(true) }),
  auditFields: ['companyId', 'id', 'target', 'status'],
});
