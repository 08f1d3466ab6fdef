/*
 * Describes three reports computed from uploaded ledgers: aging of open balances, yearly adat with
 * imputed interest, and a document by document comparison of two uploads. Aging and adat choose
 * their ledger by the same fields and answer in the same envelope, which can say why no report is
 * available. The comparison names both uploads itself and answers without the envelope.
 */
import { z } from 'zod';
import { AGING_DIRECTIONS, AGING_ORDERS } from '../../musteri/muavin/aging.ts';
import { RECONCILE_STATUSES } from '../../musteri/muavin/reconcile.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  isoDateSchema,
  nullableText,
  optionalText,
  orNone,
  yilSchema,
} from '../fields.ts';
import { listOrder } from '../list-order.ts';
import { customerRead, nullableInt } from './common.ts';
import { ledgerBatchSchema } from './ledgers.ts';

/**
 * Period, upload and currency may each be none, so the company is the one choice a caller is bound
 * to make.
 */
const ledgerChoice = z.object({
  companyId: idSchema,
  periodId: orNone(idSchema),
  batchId: orNone(idSchema),
  /** Whose ledgers are read together; without one the lira, where the ledgers have it. */
  para: orNone(currencySchema),
});
const notes = z.array(z.string());

/**
 * Wraps a report so that its absence is an answer and not an error. The type parameter carries the
 * schema through, so callers see the exact report type. `available` and `report` are not tied
 * together by the schema; code that reads `report` still has to handle null.
 */
const envelope = <Report extends z.ZodType>(report: Report) =>
  z.object({
    batch: ledgerBatchSchema.nullable(),
    available: z.boolean(),
    reason: nullableText,
    note: nullableText,
    report: report.nullable(),
  });

/**
 * Used both for one row's buckets and for the totals of the aging report, so the two can be
 * matched by `code`.
 */
const bucketsSchema = z.array(z.object({ code: z.string(), label: z.string(), amount: figureDtoSchema }));

/**
 * `openItems` can be shorter than `openItemCount`, so adding up the listed items need not give the
 * row's balance. In an item, 10000 original with 6000 remaining means that 4000 has been set
 * against it.
 */
const agingRowSchema = z.object({
  key: z.string(),
  name: z.string(),
  linkedCustomer: z.object({ id: z.string(), title: z.string() }).nullable(),
  balance: figureDtoSchema,
  buckets: bucketsSchema,
  oldestOpenDate: nullableText,
  oldestOpenDays: nullableInt,
  unapplied: figureDtoSchema.nullable(),
  /** The oldest of them; `openItemCount` counts all. */
  openItems: z.array(
    z.object({
      entryId: z.string(),
      txDate: z.string(),
      documentNo: nullableText,
      description: nullableText,
      originalMinor: z.int(),
      remainingMinor: z.int(),
      ageDays: z.int(),
      bucketCode: z.string(),
    }),
  ),
  openItemCount: z.int(),
});
export type AgingRow = z.output<typeof agingRowSchema>;

/**
 * Searching with `ara` narrows the rows but leaves `rowCount` and the totals alone. With 120
 * counterparties of which 8 match, `rowCount` is 120 and `foundCount` is 8, so paging through a
 * search has to stop at `foundCount`. `accountPrefix`, `customerId` and `counterpartyCode` are
 * separate inputs that narrow the report itself. The permission is written out here, so a change
 * to `customerRead` does not reach this procedure.
 */
export const musteriAgingReport = defineProcedure({
  name: 'musteri.agingReport',
  description:
    'Muavindeki carilerin açık bakiyelerini FIFO yöntemiyle yaşlandırır; en yüksek bakiye önde, sayfa sayfa verir. Bir müşteriye ya da cari koduna daraltılabilir.',
  input: ledgerChoice.extend({
    asOf: isoDateSchema,
    direction: z.enum(AGING_DIRECTIONS),
    accountPrefix: z.string().trim().max(40).default(''),
    customerId: orNone(idSchema),
    counterpartyCode: optionalText(120),
    /** A part of a counterparty's code or name, by which the rows are narrowed and nothing else. */
    ara: z.string().max(1000).default(''),
    offset: z.int().min(0).default(0),
    sira: listOrder(AGING_ORDERS),
  }),
  output: envelope(
    z.object({
      asOf: z.string(),
      direction: z.enum(AGING_DIRECTIONS),
      rows: z.array(agingRowSchema),
      /** Of all pages, as are the totals. */
      rowCount: z.int(),
      /** Of those, the ones that were searched. */
      foundCount: z.int(),
      totalBalance: figureDtoSchema,
      totalUnapplied: figureDtoSchema,
      totals: bucketsSchema,
      entryCount: z.int(),
      excludedAfterAsOf: z.int(),
      methodNote: z.string(),
      notes,
    }),
  ),
  permission: 'read',
});

/**
 * `side` has a third value, 'karisik', so code that switches on it must not treat everything other
 * than 'borc' as 'alacak'.
 */
const adatRowSchema = z.object({
  key: z.string(),
  name: z.string(),
  adat: figureDtoSchema,
  balanceDays: figureDtoSchema,
  averageBalance: figureDtoSchema,
  highestBalance: figureDtoSchema,
  yearEndBalance: figureDtoSchema,
  imputedInterest: figureDtoSchema,
  side: z.enum(['borc', 'alacak', 'karisik']),
  notes,
});
export type AdatRow = z.output<typeof adatRowSchema>;

/**
 * Unlike in the aging report, `accountPrefix` has no default and must be sent. The rate goes in as
 * a percentage from 0 to 1000 and comes back as a fraction in text form, so 45 percent corresponds
 * to 0.45. In the answer `kind` tells an entered rate from a parameter, and `rate` as a whole may
 * be null.
 */
export const musteriAdatReport = defineProcedure({
  name: 'musteri.adatReport',
  description: 'Ortak cari hesaplarının bir yıllık adatını ve emsal faizini hesaplar.',
  input: ledgerChoice.extend({
    year: yilSchema,
    accountPrefix: z.string().trim().max(40),
    ratePercent: orNone(z.number().min(0).max(1000)),
  }),
  output: envelope(
    z.object({
      year: z.int(),
      accountPrefix: z.string(),
      rows: z.array(adatRowSchema),
      totalAdat: figureDtoSchema,
      totalInterest: figureDtoSchema,
      rate: z
        .object({
          fraction: z.string(),
          sourceLabel: z.string(),
          kind: z.enum(['girdi', 'parametre']),
          confirmed: z.boolean(),
        })
        .nullable(),
      dayBasis: z.int(),
      notes,
    }),
  ),
  permission: 'read',
});

/**
 * Amounts and dates are nullable per side because a document may stand in just one of the two
 * lists. A null amount means there is nothing to show on that side and should not be displayed as
 * zero.
 */
const reconcileLineSchema = z.object({
  documentNo: z.string(),
  status: z.enum(RECONCILE_STATUSES),
  bookMinor: nullableInt,
  otherMinor: nullableInt,
  differenceMinor: nullableInt,
  bookDate: nullableText,
  otherDate: nullableText,
  counterparty: nullableText,
});
export type ReconcileLine = z.output<typeof reconcileLineSchema>;

/**
 * Entries without a document number cannot be paired by document, so their count and amount are
 * reported apart for each side.
 */
const sideSchema = z.object({
  entryCount: z.int(),
  withoutDocumentCount: z.int(),
  withoutDocumentMinor: z.int(),
  documentCount: z.int(),
});

/**
 * Both uploads are named by id and must share a currency. That rule cannot be checked from the ids
 * alone, so it is left to the running procedure. `hiddenLineCount` stands beside `lines`, so the
 * length of `lines` must not be taken for the number of compared documents.
 */
export const musteriReconcileReport = defineProcedure({
  name: 'musteri.reconcileReport',
  description: 'Defteri karşı listeyle belge belge karşılaştırır. İki yükleme aynı para biriminde olmalıdır.',
  input: z.object({
    companyId: idSchema,
    bookBatchId: idSchema,
    otherBatchId: idSchema,
    counterpartyCode: optionalText(120),
  }),
  output: z.object({
    bookBatch: ledgerBatchSchema,
    otherBatch: ledgerBatchSchema,
    report: z.object({
      lines: z.array(reconcileLineSchema),
      hiddenLineCount: z.int(),
      matched: figureDtoSchema,
      amountDifference: figureDtoSchema,
      onlyBook: figureDtoSchema,
      onlyOther: figureDtoSchema,
      matchedAmount: figureDtoSchema,
      onlyBookAmount: figureDtoSchema,
      onlyOtherAmount: figureDtoSchema,
      differenceAmount: figureDtoSchema,
      book: sideSchema,
      other: sideSchema,
      toleranceMinor: z.int(),
      notes,
    }),
  }),
  ...customerRead,
});

export const ledgerReportContracts = [musteriAgingReport, musteriAdatReport, musteriReconcileReport] as const;
