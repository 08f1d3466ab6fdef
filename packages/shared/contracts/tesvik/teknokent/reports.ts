/*
 * Declares how reports for a zone's managing company are prepared and followed. A template
 * describes the report, a report record is opened from it for one company and period, a draft is
 * produced from the records, the stored draft is saved as CSV, and what happened on the portal is
 * then noted as events. Templates belong to a shared catalog and carry no company, while all later
 * steps name one. Producing a draft and noting an event need the version of the report that was
 * read, and both return the report anew.
 */
import { z } from 'zod';
import {
  TGB_PERIODICITIES,
  TGB_REPORT_EVENT_KINDS,
  TGB_REPORT_STATUSES,
} from '../../../tesvik/teknokent/zone-report.ts';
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
  CATALOG_EXEMPT,
  companyInput,
  nullableInt,
  recordStatusSchema,
  SUPPORT_WRITE,
  supportRecordSchema,
  updateFields,
} from '../records.ts';

/**
 * Has no companyId: a template is tied to a zone by name and can serve several companies.
 */
export const tgbSablonSchema = supportRecordSchema.extend({
  zoneName: z.string(),
  name: z.string(),
  versionLabel: z.string(),
  sourceRef: nullableText,
  validFrom: nullableText,
  validTo: nullableText,
  periodicity: z.enum(TGB_PERIODICITIES),
  dueDay: nullableInt,
  description: nullableText,
});

/**
 * Blank text fails because trimming precedes the minimum of one character. The limit also counts
 * trimmed text, and is 200 unless the caller passes another.
 */
const required = (message: string, most = 200) => z.string(message).trim().min(1, message).max(most);

/**
 * Used for all three checks of dueDay, so 0, 32 and 1.5 give the same advice.
 */
const DUE_DAY = 'Son teslim günü 1 ile 31 arasında bir gün olmalıdır; gün belli değilse boş bırakın.';

/**
 * periodExempt must stand after the spread, or the company wording of SUPPORT_WRITE would win over
 * the catalog one. Unlike the other saves, this one carries status itself. Since status defaults
 * to 'aktif', an update of an archived template that leaves it out asks for an active one.
 */
export const teknokentSablonKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  periodExempt: CATALOG_EXEMPT,
  name: 'teknokent.sablonKaydet',
  description:
    'Bir bölgenin yönetici şirketinin istediği raporun şablonunu kaydeder; arşive almak ayrıca silme yetkisi ister.',
  input: z
    .object({
      ...updateFields,
      zoneName: required('Bölgenin adını yazın.'),
      name: required('Raporun adını yazın.'),
      versionLabel: required('Şablonun sürümünü yazın.', 60),
      sourceRef: optionalText(500),
      validFrom: optionalDate,
      validTo: optionalDate,
      periodicity: z.enum(TGB_PERIODICITIES),
      dueDay: orNone(z.int(DUE_DAY).min(1, DUE_DAY).max(31, DUE_DAY)),
      description: optionalText(1000),
      status: recordStatusSchema.default('aktif'),
    })
    .superRefine(({ validFrom, validTo }, issues) => {
      // Either end may stay open; only a full pair can be in the wrong order.
      if (validFrom && validTo && validTo < validFrom)
        issueAt(issues, ['validTo'], 'Geçerlilik bitişi başlangıçtan önce olamaz.');
    }),
  output: tgbSablonSchema,
  auditFields: ['id', 'zoneName', 'name', 'versionLabel', 'status'],
});

/** Without its draft, which the selected report's view gives. */
export const tgbRaporSchema = supportRecordSchema.extend({
  companyId: z.string(),
  templateId: z.string(),
  periodFrom: z.string(),
  periodTo: z.string(),
  dueDate: nullableText,
  reportStatus: z.enum(TGB_REPORT_STATUSES),
  draftHash: nullableText,
  draftAt: nullableText,
});

/**
 * Takes neither id nor version, so it opens a new report and cannot alter one. dueDate is optional
 * because the last day can be derived from the template.
 */
export const teknokentRaporOlustur = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.raporOlustur',
  description: 'Bir dönem için yönetici şirkete verilecek raporun kaydını açar; son günü şablondan türetir.',
  input: z
    .object({
      ...companyInput,
      templateId: idSchema,
      periodFrom: requiredDate('Dönem başlangıcını seçin.'),
      periodTo: requiredDate('Dönem bitişini seçin.'),
      dueDate: optionalDate,
    })
    .superRefine(({ periodFrom, periodTo }, issues) => {
      // A report for a single day is allowed, since only an earlier end is refused.
      if (periodTo < periodFrom) issueAt(issues, ['periodTo'], 'Dönem bitişi başlangıçtan önce olamaz.');
    }),
  output: tgbRaporSchema,
  auditFields: ['companyId', 'templateId', 'periodFrom', 'periodTo'],
});

/**
 * Shared by the three procedures that work on an existing report; the company is always named
 * along with the report.
 */
const ownReport = { ...companyInput, reportId: idSchema };

/**
 * Cells are text, so amounts and dates must be formatted before they enter a row. The columns
 * array gives order and labels, which the key-to-text rows do not; the schema does not check that
 * row keys match column keys.
 */
export const tgbTaslakSchema = z.object({
  sections: z.array(
    z.object({
      key: z.string(),
      title: z.string(),
      columns: z.array(z.object({ key: z.string(), label: z.string() })),
      rows: z.array(z.record(z.string(), z.string())),
    }),
  ),
  warnings: z.array(z.string()),
});

/**
 * Needs the version because a new draft changes draftHash and draftAt on the report. The CSV text
 * is returned beside the structured draft.
 */
export const teknokentRaporTaslak = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.raporTaslak',
  description: 'Raporun taslağını dönemin kayıtlarından üretir. Taslak hiçbir yere gönderilmez.',
  input: z.object({ ...ownReport, version: versionSchema }),
  output: z.object({ report: tgbRaporSchema, draft: tgbTaslakSchema, csv: z.string() }),
  auditFields: ['companyId', 'reportId'],
});

/**
 * SUPPORT_WRITE is spread late here, so permission has to come after it: placed before, 'export'
 * would be replaced by 'edit'. 'iptal' is an ordinary result and not an error, which is why
 * fileName may be null.
 */
export const teknokentTaslakIndir = defineProcedure({
  name: 'teknokent.taslakIndir',
  description: 'Raporun saklı taslağını seçilen yere CSV dosyası olarak kaydeder; portala siz yüklersiniz.',
  input: z.object(ownReport),
  output: z.object({
    status: z.enum(['ok', 'iptal']),
    fileName: nullableText,
    /** Why the draft no longer fits the records. */
    outdated: nullableText,
  }),
  ...SUPPORT_WRITE,
  permission: 'export',
  auditFields: ['companyId', 'reportId'],
});

export const tgbRaporOlayiSchema = supportRecordSchema.extend({
  companyId: z.string(),
  reportId: z.string(),
  kind: z.enum(TGB_REPORT_EVENT_KINDS),
  eventDate: z.string(),
  portalRef: nullableText,
  docRef: nullableText,
});

/**
 * The version belongs to the report, not to the event. Portal and document references are optional
 * in the schema for each kind of event.
 */
export const teknokentRaporOlay = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'teknokent.raporOlay',
  description:
    'Yönetici şirketin portalında olanı kaydeder: gönderim, kabul, ret, düzeltme ya da ek belge. Gönderim portal referansı ister.',
  input: z.object({
    ...ownReport,
    version: versionSchema,
    kind: z.enum(TGB_REPORT_EVENT_KINDS),
    eventDate: requiredDate('Tarihi seçin.'),
    portalRef: optionalText(120),
    docRef: optionalText(200),
    note: optionalText(1000),
  }),
  output: z.object({ report: tgbRaporSchema, event: tgbRaporOlayiSchema }),
  auditFields: ['companyId', 'reportId', 'kind', 'eventDate'],
});
