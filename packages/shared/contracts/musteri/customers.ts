/*
 * Describes the customer file: who may see it, the list, one card, opening, editing, closing and
 * its history. The list gives summaries, while reading one file and all the writes give the
 * detail, which adds the longer texts. The detail also carries the version that the next edit or
 * change of status must send, so several changes can follow one another without a new read. The
 * fields a user can type are one schema, shared by opening and editing.
 */
import { z } from 'zod';
import { MUSTERI_STATUSES } from '../../musteri/dosya/codes.ts';
import { HIGHEST_CHEQUE_SCORE } from '../../musteri/dosya/credit.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { nullableMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText, orNone, reasonSchema } from '../fields.ts';
import { optionalTaxNo } from '../sirket/companies.ts';
import { customerRead, customerWrite, keptRecord, nullableInt, requiredText, seenRecord } from './common.ts';

/**
 * Null as a whole when a department has given no opinion; score alone can be null when there is a
 * decision without one.
 */
const opinionBrief = z.object({ decision: z.string(), score: nullableInt, at: z.string() }).nullable();

/**
 * Builds on keptRecord and not on archivableRecord because a file has its own set of statuses. The
 * age, the use of the limit, the cheque limit forecast, the opinions and the two counts are
 * missing from cardFields, so they can be read but not typed in.
 */
export const customerSummarySchema = keptRecord.extend({
  companyId: z.string(),
  companyName: z.string(),
  title: z.string(),
  taxNo: nullableText,
  segment: nullableText,
  status: z.enum(MUSTERI_STATUSES),
  establishedYear: nullableInt,
  companyAge: figureDtoSchema,
  chequeScore: nullableInt,
  kkbLimitMinor: nullableInt,
  kkbRiskMinor: nullableInt,
  kkbUtilization: figureDtoSchema,
  chequeLimitForecast: figureDtoSchema,
  contactName: nullableText,
  phone: nullableText,
  city: nullableText,
  sector: nullableText,
  opinions: z.object({ pazarlama: opinionBrief, finans: opinionBrief, yonetim: opinionBrief }),
  entryCount: z.int(),
  documentCount: z.int(),
});
export type CustomerSummary = z.output<typeof customerSummarySchema>;

/**
 * These three fields are left out of the list, so code that starts from a CustomerSummary has to
 * fetch the card before it can show or edit the note.
 */
const customerDetailSchema = customerSummarySchema.extend({
  kkbSummary: nullableText,
  note: nullableText,
  createdByName: nullableText,
});
export type CustomerDetail = z.output<typeof customerDetailSchema>;

const YEAR = 'Kuruluş yılını dört rakamla yazın.';
/**
 * Built from the same constant as the upper bound below, so the message can't name another limit
 * than the one checked.
 */
const SCORE = `Çek skoru 1 ile ${HIGHEST_CHEQUE_SCORE} arasında bir tam sayı olmalıdır.`;

/**
 * The year and the score give one message to all their checks: a score of 0, of 7.5 or above the
 * highest gets the same sentence, which names the whole rule. The year starts at 1000, the
 * smallest number of four digits, so 999 is refused.
 */
const cardFields = z.object({
  title: requiredText(200, 'Müşterinin unvanını yazın.'),
  taxNo: optionalTaxNo,
  segment: optionalText(60),
  establishedYear: orNone(z.int(YEAR).min(1000, YEAR)),
  chequeScore: orNone(z.int(SCORE).min(1, SCORE).max(HIGHEST_CHEQUE_SCORE, SCORE)),
  kkbLimitMinor: nullableMinor,
  kkbRiskMinor: nullableMinor,
  kkbSummary: optionalText(2000),
  contactName: optionalText(120),
  phone: optionalText(40),
  city: optionalText(80),
  sector: optionalText(120),
  note: optionalText(2000),
});

/**
 * A refusal is an answer with allowed false and a reason, so a screen can explain it. The field
 * basis tells what the access rests on, a role or a module key, and is null when there is nothing
 * to name.
 */
export const musteriAccess = defineProcedure({
  name: 'musteri.access',
  description: 'Oturumdaki kullanıcının müşteri verisine erişip erişemediğini söyler.',
  input: z.object({}),
  output: z.object({
    allowed: z.boolean(),
    reason: nullableText,
    basis: z.enum(['rol', 'modul_anahtari']).nullable(),
  }),
  ...customerRead,
});

/**
 * Closed files stay out unless includeClosed is sent as true, since it defaults to false. Without
 * a companyId the list isn't tied to one company, which is why the summary carries companyName.
 */
export const musteriCustomerList = defineProcedure({
  name: 'musteri.customerList',
  description: 'Müşteri dosyalarını unvan sırasıyla verir. Kapalı dosyalar yalnız istenince gelir.',
  input: z.object({
    companyId: idSchema.optional(),
    status: z.enum(MUSTERI_STATUSES).optional(),
    includeClosed: z.boolean().default(false),
  }),
  output: z.array(customerSummarySchema),
  ...customerRead,
});

export const musteriCustomerGet = defineProcedure({
  name: 'musteri.customerGet',
  description: 'Bir müşterinin kimlik kartını verir.',
  input: z.object({ id: idSchema }),
  output: customerDetailSchema,
  ...customerRead,
});

/**
 * The company is picked here and nowhere else. Its id is checked with a message of its own, so an
 * empty choice asks for the company instead of complaining about a malformed id.
 */
export const musteriCustomerCreate = defineProcedure({
  name: 'musteri.customerCreate',
  description: 'Müşteri dosyası açar. Bir vergi numarası bir şirkette tek dosyada bulunur.',
  input: cardFields.extend({ companyId: z.ulid('Şirketi seçin.') }),
  output: customerDetailSchema,
  permission: 'create',
  ...customerWrite,
});

/**
 * The shape of seenRecord adds id and version to the card. There is no companyId among the fields,
 * so a handler gets none to act on. The status is missing as well; it goes through
 * musteriCustomerStatus, which asks for a reason.
 */
export const musteriCustomerUpdate = defineProcedure({
  name: 'musteri.customerUpdate',
  description: 'Müşterinin kimlik kartını günceller. Dosyanın şirketi değişmez.',
  input: cardFields.extend(seenRecord.shape),
  output: customerDetailSchema,
  permission: 'edit',
  ...customerWrite,
});

/**
 * Separate from the edit of the card so that closing or reopening can't happen without a reason.
 */
export const musteriCustomerStatus = defineProcedure({
  name: 'musteri.customerStatus',
  description: 'Müşteri dosyasını gerekçesiyle kapatır ya da yeniden açar.',
  input: seenRecord.extend({ status: z.enum(MUSTERI_STATUSES), reason: reasonSchema }),
  output: customerDetailSchema,
  permission: 'edit',
  ...customerWrite,
});

/**
 * Doesn't spread customerRead, because that would ask for read where this needs the history
 * permission. The limit is 200 if left out and may go from 1 to 1000; older changes beyond it are
 * not in the answer, and nothing tells that they were cut.
 */
export const musteriHistoryList = defineProcedure({
  name: 'musteri.historyList',
  description: 'Dosyanın ve bütün kayıtlarının değişikliklerini yeniden eskiye verir.',
  input: z.object({ customerId: idSchema, limit: z.int().min(1).max(1000).default(200) }),
  output: z.array(
    z.object({
      id: z.string(),
      at: z.string(),
      user: nullableText,
      event: z.string(),
      reason: nullableText,
      tone: z.enum(['success', 'warning', 'normal']),
    }),
  ),
  permission: 'history',
  module: 'musteri',
});

/**
 * A readonly tuple, so each contract keeps its own input and output types instead of being merged
 * into one union type. A new procedure has to be added here to be part of the group.
 */
export const customerContracts = [
  musteriAccess,
  musteriCustomerList,
  musteriCustomerGet,
  musteriCustomerCreate,
  musteriCustomerUpdate,
  musteriCustomerStatus,
  musteriHistoryList,
] as const;
