/*
 * Describes four read views of the office and one export that opens a mail draft. The views share
 * an optional company and an archive switch as input, and each extends a common head of texts,
 * users and summary figures with lists of its own. Stored records appear in the same schemas that
 * the saves return, so a record has one form whether it was just saved or is read here. Two views
 * also prepare a next step: work candidates for the bulk creation and document texts for the mail
 * draft.
 */
import { z } from 'zod';
import { OFIS_PHASES, OFIS_SEVERITIES } from '../../takvim/ofis/vocabulary.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { colleagueSchema } from '../colleague.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, isoDateSchema, nullableText, optionalText } from '../fields.ts';
import {
  clientSchema,
  contractSchema,
  docRequestSchema,
  feePaymentSchema,
  feeSchema,
  filingSchema,
  obligationSchema,
  workItemSchema,
} from './ofis-records.ts';

const READ = { permission: 'read', module: 'uyum' } as const;
/**
 * Leaving out `companyId` is valid, and archived records stay out unless the caller asks for them.
 */
const viewInput = z.object({ companyId: idSchema.optional(), includeArchived: z.boolean().default(false) });

const texts = z.array(z.string());
/**
 * `severity` is a closed list, but `code` is any string: a reader must cope with a code that it
 * doesn't know and can then still show `message`.
 */
const issues = z.array(
  z.object({ code: z.string(), severity: z.enum(OFIS_SEVERITIES), message: z.string() }),
);
/**
 * A plain object of fields, not a schema, so that it can be spread into any `z.object` beside
 * other fields.
 */
const ofCompany = { companyId: z.string(), companyName: z.string() };
const clients = z.array(z.object({ id: z.string(), ...ofCompany }));

/**
 * A field added here becomes part of all four views at once, and each handler that builds one must
 * then supply it.
 */
const commonSchema = z.object({
  headline: z.string(),
  attention: texts,
  next: texts,
  /** A company is chosen that isn't a client, though the office has clients. */
  outsidePortfolio: z.boolean(),
  asOf: z.string(),
  users: z.array(colleagueSchema),
  summary: z.object({
    upcoming: figureDtoSchema,
    overdue: figureDtoSchema,
    missingDocs: figureDtoSchema,
    completion: figureDtoSchema,
    pendingTax: figureDtoSchema,
    receivable: figureDtoSchema,
    overdueReceivable: figureDtoSchema,
    windowDays: z.int(),
  }),
});
export type OfisCommon = z.output<typeof commonSchema>;

/**
 * `client` may be null: a row can stand for a company that isn't in the portfolio. Its company
 * fields are present all the same, and `obligations` is then an empty list rather than null.
 */
export const ofisPortfoy = defineProcedure({
  ...READ,
  name: 'ofis.portfoy',
  description: 'Ofisin mükelleflerini yükümlülükleri ve iş sayılarıyla verir.',
  input: viewInput,
  output: commonSchema.extend({
    taxTypes: texts,
    rows: z.array(
      z.object({
        ...ofCompany,
        companyCode: z.string(),
        companyEmail: nullableText,
        client: clientSchema.nullable(),
        responsibleName: nullableText,
        reviewerName: nullableText,
        obligations: z.array(obligationSchema),
        totalWork: z.int(),
        completedWork: z.int(),
        openWork: z.int(),
        overdueWork: z.int(),
        issues,
      }),
    ),
  }),
});
export type PortfoyView = z.output<typeof ofisPortfoy.output>;

/**
 * `from` and `to` can be sent one without the other, and the schema doesn't compare them; `range`
 * answers with both. `filing` may be null while `archivedFilings` has entries, so the two must be
 * read separately. A null `openMinor` isn't 0. The `clientId` and `calendarId` of a candidate are
 * the pair that `ofis.takvimdenIsOlustur` takes, at most 100 at once: 250 candidates need three
 * requests, of 100, 100 and 50.
 */
export const ofisDonemIsleri = defineProcedure({
  ...READ,
  name: 'ofis.donemIsleri',
  description: 'Dönem işlerini ve takvimden oluşturulabilecek işleri verir.',
  input: viewInput.extend({ from: isoDateSchema.optional(), to: isoDateSchema.optional() }),
  output: commonSchema.extend({
    /** The due dates that the list covers; without a chosen beginning it also holds all that is still unsettled. */
    range: z.object({ from: z.string(), to: z.string() }),
    items: z.array(
      z.object({
        id: z.string(),
        ...ofCompany,
        work: workItemSchema,
        filing: filingSchema.nullable(),
        /** When the company's own return for it was filed, where the office has no filing of it yet. */
        declaredOn: nullableText,
        archivedFilings: z.array(filingSchema),
        openMinor: z.int().nullable(),
        /** Its return was sent and its tax paid, whatever its stage. */
        isSettled: z.boolean(),
        phase: z.enum(OFIS_PHASES).nullable(),
        assigneeName: nullableText,
        /** Who does the job: the client's responsible person where it names none. */
        responsibleName: nullableText,
        reviewerName: nullableText,
        issues,
      }),
    ),
    candidates: z.array(
      z.object({
        clientId: z.string(),
        calendarId: z.string(),
        companyName: z.string(),
        title: z.string(),
        dueDate: z.string(),
      }),
    ),
    /** For whom the calendar offers no work: closed companies, taxes in the archive, and clients without any on record. */
    leftOut: z.array(z.string()),
    clients,
  }),
});
export type DonemIsleriView = z.output<typeof ofisDonemIsleri.output>;

/**
 * Each draft carries the `companyId` and `periodLabel` by which `ofis.belgePostasi` is asked to
 * open it; `lineIds` ties its text to the document lines. `periodLabel` may be null, so it can't
 * serve alone as a key.
 */
export const ofisBelgeIsteme = defineProcedure({
  ...READ,
  name: 'ofis.belgeIsteme',
  description: 'Mükelleflerden istenen belgeleri ve istek metinlerini verir.',
  input: viewInput,
  output: commonSchema.extend({
    lines: z.array(
      z.object({
        line: docRequestSchema,
        companyName: z.string(),
        workTitle: nullableText,
        late: z.boolean(),
      }),
    ),
    drafts: z.array(
      z.object({
        clientId: z.string(),
        ...ofCompany,
        companyEmail: nullableText,
        periodLabel: nullableText,
        subject: z.string(),
        body: z.string(),
        itemCount: z.int(),
        lineIds: texts,
      }),
    ),
    clients,
    works: z.array(z.object({ id: z.string(), clientId: z.string(), title: z.string() })),
    sendNote: z.string(),
  }),
});
export type BelgeIstemeView = z.output<typeof ofisBelgeIsteme.output>;

/**
 * Takes no subject or body, just the company and the period: a text that was changed on the screen
 * can't reach the mail program through this call. `ok` means that a draft was opened, not that a
 * message was sent.
 */
export const ofisBelgePostasi = defineProcedure({
  name: 'ofis.belgePostasi',
  description: 'Belge isteme metnini posta programında taslak olarak açar; hiçbir ileti göndermez.',
  input: z.object({ companyId: idSchema, periodLabel: optionalText(120) }),
  output: z.object({ ok: z.literal(true) }),
  permission: 'export',
  module: 'uyum',
});

/**
 * What is open and what was overpaid are separate fields, so a reader needn't look for a negative
 * `openMinor` to find an overpayment. `payments` is a list because a fee can be paid in parts.
 */
export const ofisSozlesmeAlacak = defineProcedure({
  ...READ,
  name: 'ofis.sozlesmeAlacak',
  description: 'Hizmet sözleşmelerini, ücret tahakkuklarını ve tahsilatlarını verir.',
  input: viewInput,
  output: commonSchema.extend({
    billed: figureDtoSchema,
    collected: figureDtoSchema,
    contracts: z.array(
      z.object({
        contract: contractSchema,
        /** The contract's last day, or the client's before it. */
        endedOn: z.string().nullable(),
        companyName: z.string(),
      }),
    ),
    fees: z.array(
      z.object({
        fee: feeSchema,
        clientId: z.string(),
        companyName: z.string(),
        contractTitle: z.string(),
        /** Of a fee that fell due after its contract: it may be for earlier work. */
        contractEndedOn: z.string().nullable(),
        paidMinor: z.int(),
        openMinor: z.int(),
        overpaidMinor: z.int(),
        overdue: z.boolean(),
        daysOverdue: z.int(),
        payments: z.array(feePaymentSchema),
      }),
    ),
    clients,
  }),
});
export type SozlesmeAlacakView = z.output<typeof ofisSozlesmeAlacak.output>;

export const ofisViewContracts = [
  ofisPortfoy,
  ofisDonemIsleri,
  ofisBelgeIsteme,
  ofisBelgePostasi,
  ofisSozlesmeAlacak,
] as const;
