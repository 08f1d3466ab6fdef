/*
 * Describes the messages for customs exemption files. A file holds approved items and import
 * declarations; a declaration's lines and the later events both point back to an item by itemId.
 * The first half of the module shapes what is read, the second half what is written, and both
 * share the same code lists and the decimal text format for quantities. Records are therefore
 * built up in order: file, items, declarations with lines, then events. Reads can be asked for as
 * of a given day.
 */
import { z } from 'zod';
import { ANSWERS } from '../../../tesvik/istisna/catalogue.ts';
import { fxRateSchema } from '../../../tesvik/istisna/damga/input.ts';
import { DOCUMENT_STATES, gumrukEvaluationSchema } from '../../../tesvik/istisna/gumruk/evaluation.ts';
import {
  GUMRUK_APPROVAL_LABELS,
  GUMRUK_FILE_STATUS_LABELS,
  GUMRUK_PATHWAYS,
  GUMRUK_PERMIT_LABELS,
  GUMRUK_USAGE_LABELS,
} from '../../../tesvik/istisna/gumruk/vocabulary.ts';
import { kindsOf } from '../../../vergi/hesap/inputs.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  currencySchema,
  idSchema,
  isoDateSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  requiredDate,
} from '../../fields.ts';
import { companyInput, idOrNull, nullableInt, supportRecordSchema, updateFields } from '../records.ts';
import { ISTISNA_READ, ISTISNA_WRITE, notesSchema, savedRecordSchema } from './operations.ts';

const pathwaySchema = z.enum(GUMRUK_PATHWAYS);
/**
 * This and the next three lists take their codes from the label tables through kindsOf, so a code
 * is added in the vocabulary and not here.
 */
const fileStatusSchema = z.enum(kindsOf(GUMRUK_FILE_STATUS_LABELS));
const approvalSchema = z.enum(kindsOf(GUMRUK_APPROVAL_LABELS));
const permitSchema = z.enum(kindsOf(GUMRUK_PERMIT_LABELS));
const eventKindSchema = z.enum(kindsOf(GUMRUK_USAGE_LABELS));
/**
 * Used both for reading and for writing a tax's exempt answer, so the two sides accept the same
 * set.
 */
const answerSchema = z.enum(ANSWERS);

/** A quantity as decimal text. */
const qtySchema = z
  .string('Miktarı yazın.')
  .regex(/^\d{1,18}(\.\d{1,6})?$/, 'Miktarı yazın (en çok altı ondalık haneli sayı).');
/**
 * Shared by the save inputs below; it travels with the request, while note is declared separately.
 */
const reason = optionalText(500);
const note = optionalText(1000);

/**
 * Approval and document details can be null because a file may be opened before either exists.
 * docVerified is a plain yes or no, and its date is a separate field, so the schema allows true
 * without a date.
 */
const fileSchema = supportRecordSchema.extend({
  projectId: nullableText,
  projectLabel: nullableText,
  code: z.string(),
  title: z.string(),
  pathway: pathwaySchema,
  fileStatus: fileStatusSchema,
  approvalStage: approvalSchema.nullable(),
  approverRole: nullableText,
  approvalRef: nullableText,
  approvalDate: nullableText,
  docTypeCode: nullableText,
  docNo: nullableText,
  docDate: nullableText,
  docValidUntil: nullableText,
  docVerified: z.boolean(),
  docVerifiedOn: nullableText,
  closedAt: nullableText,
});
export type GumrukFile = z.output<typeof fileSchema>;

/**
 * approvedQty is text and not a number, as the accepted format allows 18 digits before the point
 * and 6 after, more than a JavaScript number can hold exactly.
 */
const itemSchema = supportRecordSchema.extend({
  fileId: z.string(),
  lineNo: z.int(),
  label: z.string(),
  description: nullableText,
  gtip: nullableText,
  unit: nullableText,
  approvedQty: nullableText,
  approvedValueMinor: nullableInt,
  currency: nullableText,
  purpose: nullableText,
  permitState: permitSchema,
  permitNote: nullableText,
});
export type GumrukItem = z.output<typeof itemSchema>;

/**
 * assessedMinor and paidMinor are separate and both may be null, so an unknown amount stays
 * distinct from 0.
 */
const taxSchema = z.object({ assessedMinor: nullableInt, exempt: answerSchema, paidMinor: nullableInt });
export type GumrukTax = z.output<typeof taxSchema>;
/**
 * All six taxes must be present in a line that is read, even when nothing is known about them; the
 * unknown part is expressed by the nulls and the answer inside each one.
 */
const lineTaxes = z.object({
  duty: taxSchema,
  fund: taxSchema,
  vat: taxSchema,
  otv: taxSchema,
  levy: taxSchema,
  other: taxSchema,
});
export type GumrukLineTaxes = z.output<typeof lineTaxes>;

/**
 * qty is required here, unlike approvedQty on the item, because a line without a quantity could
 * not be counted against the document. itemLabel repeats the item's name so a line can be shown
 * without looking the item up.
 */
const lineSchema = supportRecordSchema.extend({
  fileId: z.string(),
  declarationId: z.string(),
  itemId: z.string(),
  itemLabel: z.string(),
  qty: z.string(),
  valueMinor: nullableInt,
  currency: nullableText,
  fxRate: nullableText,
  fxDate: nullableText,
  taxes: lineTaxes,
});
export type GumrukLine = z.output<typeof lineSchema>;

/**
 * Lines arrive nested in their declaration, yet each one also carries fileId and declarationId, so
 * it can be sent to the line save without its parent.
 */
const declarationSchema = supportRecordSchema.extend({
  fileId: z.string(),
  declarationNo: z.string(),
  declarationDate: z.string(),
  lines: z.array(lineSchema),
});
export type GumrukDeclaration = z.output<typeof declarationSchema>;

/**
 * qty can be null because not every event concerns an amount of goods; a revision of the document,
 * for instance, may have none.
 */
const eventSchema = supportRecordSchema.extend({
  fileId: z.string(),
  itemId: z.string(),
  itemLabel: z.string(),
  kind: eventKindSchema,
  eventDate: z.string(),
  qty: nullableText,
  evidenceRef: nullableText,
});
export type GumrukEvent = z.output<typeof eventSchema>;

/**
 * Carries no pathway. The list adds one since it covers several pathways, while the detail view
 * concerns a single file whose pathway is already known.
 */
const roleSchema = z.object({ code: z.string(), label: z.string(), status: z.string(), note: z.string() });

/**
 * Each file comes with counts and states instead of its items and declarations, which keeps the
 * list small; the full records come from istisnaGumrukDetay. The document types and roles are sent
 * along with catalogVersion, so a form can offer them without another request.
 */
const listSchema = notesSchema.extend({
  files: z.array(
    z.object({
      file: fileSchema,
      itemCount: z.int(),
      declarationCount: z.int(),
      docState: z.enum(DOCUMENT_STATES),
      blockerCount: z.int(),
      warningCount: z.int(),
      /** The first stage that lacks something. */
      openStage: nullableText,
    }),
  ),
  catalogVersion: z.string(),
  docTypes: z.array(
    z.object({
      code: z.string(),
      label: z.string(),
      pathways: z.array(pathwaySchema),
      validity: z.string(),
      source: z.string(),
      asOf: z.string(),
      version: z.string(),
    }),
  ),
  roles: z.array(roleSchema.extend({ pathway: pathwaySchema })),
});
export type GumrukFileList = z.output<typeof listSchema>;

/**
 * Extends a bare object and not notesSchema, unlike the list, so it has no shared notes fields.
 * Items, declarations and events are parallel lists joined by itemId.
 */
const detailSchema = z.object({
  file: fileSchema,
  items: z.array(itemSchema),
  declarations: z.array(declarationSchema),
  events: z.array(eventSchema),
  evaluation: gumrukEvaluationSchema,
  headline: z.string(),
  pathwayBasis: z.string(),
  roles: z.array(roleSchema),
});
export type GumrukDetail = z.output<typeof detailSchema>;

/**
 * An omitted asOf stays undefined, because the field is optional and has no default in the schema.
 * includeArchived, by contrast, becomes false.
 */
export const istisnaGumrukDosyalari = defineProcedure({
  ...ISTISNA_READ,
  name: 'istisna.gumrukDosyalari',
  description: 'Gümrük muafiyeti dosyalarını belge durumu, engelleri ve sonraki adımlarıyla verir.',
  input: z.object({
    ...companyInput,
    asOf: isoDateSchema.optional(),
    includeArchived: z.boolean().default(false),
  }),
  output: listSchema,
});

/**
 * fileId is required, and there is no includeArchived switch as in the list.
 */
export const istisnaGumrukDetay = defineProcedure({
  ...ISTISNA_READ,
  name: 'istisna.gumrukDetay',
  description:
    'Bir gümrük muafiyeti dosyasını kalemleri, beyannameleri, olayları ve değerlendirmesiyle verir.',
  input: z.object({ ...companyInput, fileId: idSchema, asOf: isoDateSchema.optional() }),
  output: detailSchema,
});

/**
 * The input checks the form of the fields one by one. Whether a file still has blockers cannot be
 * seen from these fields, so a closing status passes the schema and the refusal depends on the
 * file's evaluation. A new file starts as 'hazirlaniyor' when no status is sent, and code and
 * title are trimmed before their lengths are measured.
 */
export const istisnaGumrukDosyaKaydet = defineProcedure({
  ...ISTISNA_WRITE,
  name: 'istisna.gumrukDosyaKaydet',
  description: 'Gümrük muafiyeti dosyasını ve muafiyet belgesini kaydeder; engeli olan dosyayı kapatmaz.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    projectId: idOrNull,
    code: z
      .string('Dosya kodunu yazın.')
      .trim()
      .min(1, 'Dosya kodunu yazın.')
      .max(40, 'En fazla 40 karakter yazılabilir.'),
    title: z
      .string('Dosya adı en az 3 karakter olmalıdır.')
      .trim()
      .min(3, 'Dosya adı en az 3 karakter olmalıdır.')
      .max(200, 'En fazla 200 karakter yazılabilir.'),
    pathway: pathwaySchema,
    fileStatus: fileStatusSchema.default('hazirlaniyor'),
    approvalStage: orNone(approvalSchema),
    approverRole: optionalText(60),
    approvalRef: optionalText(120),
    approvalDate: optionalDate,
    docTypeCode: optionalText(60),
    docNo: optionalText(80),
    docDate: optionalDate,
    docValidUntil: optionalDate,
    docVerified: z.boolean().default(false),
    docVerifiedOn: optionalDate,
    note,
    reason,
  }),
  output: savedRecordSchema,
});

/**
 * The approved quantity, value and currency may all be left empty, so an item can be entered
 * before the document's figures are known. An unanswered permit question becomes 'bilinmiyor'.
 */
export const istisnaGumrukKalemKaydet = defineProcedure({
  ...ISTISNA_WRITE,
  name: 'istisna.gumrukKalemKaydet',
  description: 'Muafiyet belgesindeki bir eşya ya da makine kalemini kaydeder.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    fileId: idSchema,
    label: z
      .string('Kalemin adını yazın.')
      .trim()
      .min(2, 'Kalemin adını yazın.')
      .max(200, 'En fazla 200 karakter yazılabilir.'),
    description: optionalText(500),
    gtip: optionalText(20),
    unit: optionalText(20),
    approvedQty: orNone(qtySchema),
    approvedValueMinor: nullableMinor,
    currency: orNone(currencySchema),
    purpose: optionalText(500),
    permitState: permitSchema.default('bilinmiyor'),
    permitNote: optionalText(300),
    note,
    reason,
  }),
  output: savedRecordSchema,
});

/**
 * Builds the input for one tax. In zod a default is returned as it stands without being parsed, so
 * the object given at the end has to be complete, including exempt. The inner default covers the
 * other case, where the tax is sent but its exempt answer is not.
 */
const taxInput = (usual: (typeof ANSWERS)[number] = 'bilinmiyor') =>
  z
    .object({ assessedMinor: nullableMinor, exempt: answerSchema.default(usual), paidMinor: nullableMinor })
    .default({ assessedMinor: null, exempt: usual, paidMinor: null });

/**
 * Shared by the declaration save and the single line save. prefault feeds the empty object through
 * the schema, so the inner defaults apply; with default the taxes would come out as a bare {}.
 * Leaving taxes out therefore gives duty.exempt 'bilinmiyor' and other.exempt 'hayir', with null
 * amounts.
 */
const lineFields = {
  itemId: idSchema,
  qty: qtySchema,
  valueMinor: nullableMinor,
  currency: orNone(currencySchema),
  fxRate: orNone(fxRateSchema),
  fxDate: optionalDate,
  taxes: z
    .object({
      duty: taxInput(),
      fund: taxInput(),
      vat: taxInput(),
      otv: taxInput(),
      levy: taxInput(),
      other: taxInput('hayir'),
    })
    .prefault({}),
};

/**
 * lines falls back to an empty list, so a correction of the header can leave it out. The lines
 * carry no id or update fields of their own, which is why an existing line is corrected through
 * istisnaGumrukSatirKaydet. A declaration takes at most 500 lines in one call.
 */
export const istisnaGumrukBeyannameKaydet = defineProcedure({
  ...ISTISNA_WRITE,
  name: 'istisna.gumrukBeyannameKaydet',
  description: 'İthalat beyannamesini kalemleriyle ekler ya da başlığını düzeltir.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    fileId: idSchema,
    declarationNo: z
      .string('Beyanname numarasını yazın.')
      .trim()
      .min(2, 'Beyanname numarasını yazın.')
      .max(60, 'En fazla 60 karakter yazılabilir.'),
    declarationDate: requiredDate('Beyanname tarihini seçin.'),
    note,
    lines: z.array(z.object(lineFields)).max(500, 'En fazla 500 kalem kaydedilebilir.').default([]),
    reason,
  }),
  output: savedRecordSchema,
});

/**
 * Needs both the file and the declaration, so the declaration has to exist first. The schema
 * checks the form of qty; the limit set by the document's balance depends on the item's other
 * records and cannot be judged from this input.
 */
export const istisnaGumrukSatirKaydet = defineProcedure({
  ...ISTISNA_WRITE,
  name: 'istisna.gumrukSatirKaydet',
  description: 'Bir beyanname kalemini vergileriyle kaydeder; belge bakiyesini aşan miktarı almaz.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    fileId: idSchema,
    declarationId: idSchema,
    ...lineFields,
    reason,
  }),
  output: savedRecordSchema,
});

/**
 * Tied to an item and not to a declaration line, so an event concerns the item as a whole,
 * whichever declaration brought it in. The date is required, the quantity is not.
 */
export const istisnaGumrukOlayKaydet = defineProcedure({
  ...ISTISNA_WRITE,
  name: 'istisna.gumrukOlayKaydet',
  description:
    'İthal edilen eşyanın kullanımını, iadesini, amaç dışı kullanımını ya da belge revizyonunu kaydeder.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    fileId: idSchema,
    itemId: idSchema,
    kind: eventKindSchema,
    eventDate: requiredDate('Olay tarihini seçin.'),
    qty: orNone(qtySchema),
    evidenceRef: optionalText(300),
    note,
    reason,
  }),
  output: savedRecordSchema,
});

/**
 * Reads come first, then the saves in the order in which a file is usually filled.
 */
export const istisnaGumrukContracts = [
  istisnaGumrukDosyalari,
  istisnaGumrukDetay,
  istisnaGumrukDosyaKaydet,
  istisnaGumrukKalemKaydet,
  istisnaGumrukBeyannameKaydet,
  istisnaGumrukSatirKaydet,
  istisnaGumrukOlayKaydet,
] as const;
