/*
 * Defines the records that the office keeps and the procedures that write them. Each record schema
 * extends one base, and each procedure that saves a single record extends one common input, so the
 * same call adds a record or corrects it. Records refer to each other by id in chains: a filing
 * names its work item and that its client; a payment names its fee, the fee its contract and the
 * contract its client. No save takes a status: archiving and reactivating go through a procedure
 * of their own.
 */
import { z } from 'zod';
import {
  OFIS_APPROVALS,
  OFIS_DOC_CHANNELS,
  OFIS_DOC_STATES,
  OFIS_FEE_CYCLES,
  OFIS_FILING_STATES,
  OFIS_STATUS_TARGETS,
  OFIS_WORK_STAGES,
} from '../../takvim/ofis/vocabulary.ts';
import { nullableMinor, positiveMinor, signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  reasonSchema,
  recordMetaSchema,
  requiredDate,
  versionSchema,
} from '../fields.ts';

const statusSchema = z.enum(['aktif', 'arsiv']);
const stored = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  status: statusSchema,
  note: nullableText,
});
/**
 * Null and 0 are different answers here, so code that reads such an amount must compare it with
 * null and not test whether it is truthy.
 */
const nullableInt = z.int().nullable();

export const clientSchema = stored.extend({
  responsibleUserId: nullableText,
  reviewerUserId: nullableText,
  serviceScope: nullableText,
  contactName: nullableText,
  startedOn: nullableText,
  endedOn: nullableText,
  approvalRequired: z.boolean(),
});
export const obligationSchema = stored.extend({ clientId: z.string(), taxType: z.string() });
/**
 * Holds more than `ofis.isKaydet` accepts: `calendarId`, `taxType`, `dueSource`, `dueBasis` and
 * `completedOn` have no place in that input, so a caller can't set them there.
 */
export const workItemSchema = stored.extend({
  clientId: z.string(),
  calendarId: nullableText,
  taxType: nullableText,
  title: z.string(),
  periodLabel: nullableText,
  dueDate: z.string(),
  dueSource: z.enum(['vade-takvimi', 'manuel']),
  dueBasis: nullableText,
  assigneeUserId: nullableText,
  reviewerUserId: nullableText,
  stage: z.enum(OFIS_WORK_STAGES),
  checkedOn: nullableText,
  completedOn: nullableText,
  clientApproval: z.enum(OFIS_APPROVALS),
  approvedOn: nullableText,
  approvalRef: nullableText,
});
export const filingSchema = stored.extend({
  workItemId: z.string(),
  state: z.enum(OFIS_FILING_STATES),
  sentOn: nullableText,
  officialRef: nullableText,
  accrualMinor: nullableInt,
  paidOn: nullableText,
  paidMinor: nullableInt,
  evidenceRef: nullableText,
});
export const docRequestSchema = stored.extend({
  clientId: z.string(),
  workItemId: nullableText,
  periodLabel: nullableText,
  title: z.string(),
  detail: nullableText,
  state: z.enum(OFIS_DOC_STATES),
  neededBy: nullableText,
  requestedOn: nullableText,
  requestedChannel: z.enum(OFIS_DOC_CHANNELS).nullable(),
  receivedOn: nullableText,
});
export const contractSchema = stored.extend({
  clientId: z.string(),
  title: z.string(),
  startsOn: z.string(),
  endsOn: nullableText,
  feeMinor: nullableInt,
  cycle: z.enum(OFIS_FEE_CYCLES),
  scopeNote: nullableText,
});
export const feeSchema = stored.extend({
  contractId: z.string(),
  periodLabel: nullableText,
  label: z.string(),
  amountMinor: z.int(),
  dueOn: z.string(),
  invoiceRef: nullableText,
});
export const feePaymentSchema = stored.extend({
  feeId: z.string(),
  amountMinor: z.int(),
  paidOn: z.string(),
  methodRef: nullableText,
});

/**
 * Spread first in each procedure, so that a key written after it wins: `ofis.takvimdenIsOlustur`
 * replaces 'edit' with 'create' this way. A spread placed last would undo that.
 */
const WRITE = {
  permission: 'edit',
  module: 'uyum',
  audit: true,
  periodExempt: 'Ofisin kendi takip kaydıdır; mükellefin muhasebe tutarını değiştirmez.',
} as const;

/** With `id` and `version` a save corrects that record. */
const saved = z.object({
  companyId: z.ulid('Bir şirket seçin.'),
  id: orNone(idSchema),
  version: orNone(versionSchema),
  note: optionalText(1000),
});
/**
 * Trims before it measures, so blanks don't count: with `least` 3, " ab " has two characters left
 * and is refused. The same message answers a missing value and one that is too short.
 */
const named = (least: number, message: string, most = 300) =>
  z.string(message).trim().min(least, message).max(most, `En fazla ${most} karakter yazılabilir.`);
const clientId = z.ulid('Bir mükellef seçin.');
/**
 * Plain text of at most 40 characters, not an id schema. Whether such a user exists isn't checked
 * at this point.
 */
const userId = optionalText(40);
const periodLabel = optionalText(120);
const dueDate = requiredDate('Vade tarihini yazın.');
/**
 * Used for fees and payments, where zero is refused. The amounts of a filing have a schema of
 * their own and may be left out.
 */
const amountMinor = positiveMinor('Tutar sıfırdan büyük olmalıdır.');

/**
 * The default holds for corrections, too: when `approvalRequired` is left out, the handler gets
 * false and can't tell it from a chosen false. A form must therefore send the stored value back.
 */
export const ofisMukellefKaydet = defineProcedure({
  ...WRITE,
  name: 'ofis.mukellefKaydet',
  description: 'Şirketi ofis portföyüne ekler ya da mükellef kaydını düzeltir.',
  input: saved.extend({
    responsibleUserId: userId,
    reviewerUserId: userId,
    serviceScope: optionalText(500),
    contactName: optionalText(200),
    startedOn: optionalDate,
    endedOn: optionalDate,
    approvalRequired: z.boolean().default(false),
  }),
  output: clientSchema,
});

/**
 * The schema checks just the form of the tax type. Whether the client already has it depends on
 * stored records, which a schema can't see.
 */
export const ofisYukumlulukKaydet = defineProcedure({
  ...WRITE,
  name: 'ofis.yukumlulukKaydet',
  description: 'Mükellefin bir vergi yükümlülüğünü kaydeder; aynı vergi türünü ikinci kez eklemez.',
  input: saved.extend({ clientId, taxType: named(2, 'Vergi türünü yazın.', 120) }),
  output: obligationSchema,
});

/**
 * Also the limit for callers that collect rows: a request with 101 items is refused whole, not cut
 * to 100.
 */
export const MOST_WORK_ITEMS_AT_ONCE = 100;

/**
 * Has no `companyId` of its own: each item names its client, so one request can span several. An
 * empty list is refused. `created` and `skipped` are separate counts, because a row that already
 * has its work is passed over and doesn't fail the request.
 */
export const ofisTakvimdenIsOlustur = defineProcedure({
  ...WRITE,
  permission: 'create',
  name: 'ofis.takvimdenIsOlustur',
  description: 'Takvim satırlarından dönem işleri oluşturur; işi olan satırı atlar.',
  input: z.object({
    items: z
      .array(z.object({ clientId, calendarId: idSchema }))
      .min(1)
      .max(MOST_WORK_ITEMS_AT_ONCE),
  }),
  output: z.object({ created: z.int(), skipped: z.int(), items: z.array(workItemSchema) }),
});

/**
 * `dueDate` is required for work from the calendar as well, although the description says that its
 * due date doesn't change. A caller should go on with the date in the answer, not with the one it
 * sent. `stage` and `clientApproval` fall back to their first steps when left out, in a correction
 * too.
 */
export const ofisIsKaydet = defineProcedure({
  ...WRITE,
  name: 'ofis.isKaydet',
  description: 'Dönem işini kaydeder; takvimden gelen işin vadesini değiştirmez.',
  input: saved.extend({
    clientId,
    title: named(3, 'İş başlığı en az 3 karakter olmalıdır.'),
    periodLabel,
    dueDate,
    assigneeUserId: userId,
    reviewerUserId: userId,
    stage: z.enum(OFIS_WORK_STAGES).default('bekliyor'),
    checkedOn: optionalDate,
    clientApproval: z.enum(OFIS_APPROVALS).default('gerekmiyor'),
    approvedOn: optionalDate,
    approvalRef: optionalText(300),
  }),
  output: workItemSchema,
});

/**
 * `state` has no default, so the caller must choose one. Dates, amounts and references are each
 * optional here, whatever the state: input that passes the schema hasn't yet met the evidence rule
 * of the description.
 */
export const ofisBeyanKaydet = defineProcedure({
  ...WRITE,
  name: 'ofis.beyanKaydet',
  description: 'Dönem işinin beyan kaydını yazar; kanıtı olmayan gönderimi ve ödemeyi kabul etmez.',
  input: saved.extend({
    workItemId: idSchema,
    state: z.enum(OFIS_FILING_STATES),
    sentOn: optionalDate,
    officialRef: optionalText(120),
    accrualMinor: orNone(signedMinor),
    paidOn: optionalDate,
    paidMinor: orNone(signedMinor),
    evidenceRef: optionalText(300),
  }),
  output: filingSchema,
});

/**
 * `workItemId` may be left out, so a document can be asked of a client without belonging to any
 * work item.
 */
export const ofisBelgeKaydet = defineProcedure({
  ...WRITE,
  name: 'ofis.belgeKaydet',
  description: 'Mükelleften istenen bir belgeyi kaydeder.',
  input: saved.extend({
    clientId,
    workItemId: orNone(idSchema),
    periodLabel,
    title: named(2, 'Belge adını yazın.'),
    detail: optionalText(500),
    state: z.enum(OFIS_DOC_STATES).default('taslak'),
    neededBy: optionalDate,
    requestedOn: optionalDate,
    requestedChannel: orNone(z.enum(OFIS_DOC_CHANNELS)),
    receivedOn: optionalDate,
  }),
  output: docRequestSchema,
});

export const ofisSozlesmeKaydet = defineProcedure({
  ...WRITE,
  name: 'ofis.sozlesmeKaydet',
  description: 'Mükellefle yapılan hizmet sözleşmesini kaydeder.',
  input: saved.extend({
    clientId,
    title: named(3, 'Sözleşme adını yazın.'),
    startsOn: requiredDate('Başlangıç tarihini yazın.'),
    endsOn: optionalDate,
    feeMinor: nullableMinor,
    cycle: z.enum(OFIS_FEE_CYCLES).default('aylik'),
    scopeNote: optionalText(1000),
  }),
  output: contractSchema,
});

/**
 * `dueOn` borrows the shared due date schema and with it its message. The contract is named by id,
 * and the client isn't sent, because the contract already leads to it.
 */
export const ofisUcretKaydet = defineProcedure({
  ...WRITE,
  name: 'ofis.ucretKaydet',
  description: 'Sözleşmenin bir ücret tahakkukunu kaydeder.',
  input: saved.extend({
    contractId: z.ulid('Bir sözleşme seçin.'),
    periodLabel,
    label: named(3, 'Tahakkuk adını yazın.'),
    amountMinor,
    dueOn: dueDate,
    invoiceRef: optionalText(120),
  }),
  output: feeSchema,
});

/**
 * Names one fee for each payment. A fee paid in two parts takes two saves, and the receivables
 * view lists both under it.
 */
export const ofisTahsilatKaydet = defineProcedure({
  ...WRITE,
  name: 'ofis.tahsilatKaydet',
  description: 'Bir ücret tahakkukunun tahsilatını kaydeder.',
  input: saved.extend({
    feeId: z.ulid('Bir tahakkuk seçin.'),
    amountMinor,
    paidOn: requiredDate('Tahsilat tarihini yazın.'),
    methodRef: optionalText(200),
  }),
  output: feePaymentSchema,
});

/**
 * Doesn't extend `saved`, where `id` and `version` may be absent: a status can change just on a
 * record that exists, so both are required here, and so is a reason. One call serves both
 * directions. The answer holds neither record nor version, so a caller that needs them must read
 * the record again.
 */
export const ofisDurumDegistir = defineProcedure({
  ...WRITE,
  name: 'ofis.durumDegistir',
  description:
    'Bir ofis kaydını arşive alır ya da yeniden etkinleştirir; etkin alt kaydı olanı arşive almaz.',
  input: z.object({
    companyId: idSchema,
    target: z.enum(OFIS_STATUS_TARGETS),
    id: idSchema,
    version: versionSchema,
    status: statusSchema,
    reason: reasonSchema,
  }),
  output: z.object({ ok: z.literal(true) }),
});

/**
 * The folder's index spreads this tuple into `takvimOperations`; a new procedure that isn't added
 * here is missing there, too.
 */
export const ofisRecordContracts = [
  ofisMukellefKaydet,
  ofisYukumlulukKaydet,
  ofisTakvimdenIsOlustur,
  ofisIsKaydet,
  ofisBeyanKaydet,
  ofisBelgeKaydet,
  ofisSozlesmeKaydet,
  ofisUcretKaydet,
  ofisTahsilatKaydet,
  ofisDurumDegistir,
] as const;
