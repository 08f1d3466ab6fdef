/*
 * Turns stored foreign-currency sales into what is shown of them and what they add to their file.
 * assessSales reads the documents and payments of a whole batch, and assess joins them to the
 * frozen calculation if there is one, or else to a fresh one. islemDto and standingOf both start
 * from that assessed sale, so a file's totals need no DTOs. toIslemDto takes a single row along
 * the same path. The SaleView is handed down unchanged, so sales assessed together are judged by
 * the same day, parameters and form date.
 */
import type { DdBelge, DdDestek, DdIslem, DdOdeme } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { D } from '#shared/money/decimal.ts';
import { type Basis, outdatedBy, settledFigures } from '#shared/money/settled.ts';
import { isYuruyenIslem } from '#shared/parametre/doviz/islem-turleri.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { belgeKontrol, odemeKontrol } from '#shared/tesvik/doviz/belgeler.ts';
import type { DestekSonucu } from '#shared/tesvik/doviz/destek.ts';
import type { DdOdemeTuru } from '#shared/tesvik/doviz/odemeler.ts';
import { formatInteger, formatTRY } from '#shared/text/display.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { ddFiles } from '../../db/schema/index.ts';
import { type ListedDdDocument, listDdDocuments } from '../../db/stores/tesvik/doviz/documents.ts';
import { type DdPaymentRow, listDdPayments } from '../../db/stores/tesvik/doviz/payments.ts';
import type { DdTransactionRow } from '../../db/stores/tesvik/doviz/transactions.ts';
import { belgeDto, destekDto, minorOf, toOdemeDto } from './dto.ts';
import { islemHesabi, type LimitsOn, parseDeductions } from './inputs.ts';
import { documentStateOf, statusOf } from './values.ts';

/** What `frozen_json` keeps of a realised sale. */
export interface FrozenSale {
  calculation: DdDestek;
  asOf: string;
  calculationVersion: string;
  parameters: DdDestek['parameters'];
  inputs: Readonly<Record<string, unknown>>;
}

/**
 * Goes by the timestamp alone; neither state nor status is looked at.
 */
export const hasRealized = ({ realizedAt }: Pick<DdTransactionRow, 'realizedAt'>): boolean =>
  realizedAt !== null;

/**
 * Null when nothing is stored or what is stored holds no calculation. assess takes that null as
 * the sign to calculate afresh.
 */
export const dondurulmusHesap = ({ frozenJson }: DdTransactionRow): DdDestek | null =>
  storedJson<FrozenSale>(frozenJson)?.calculation ?? null;

/**
 * Null stands both for a file that isn't found and for one without a form date; callers can't tell
 * the two apart.
 */
export const dosyaFormTarihi = (db: Db, fileId: string): string | null =>
  findById({ db }, ddFiles, fileId)?.formDate ?? null;

export interface SaleView {
  today: string;
  parameters: ParameterSet;
  /** None leaves the comparison open. */
  limitsOn: LimitsOn | null;
  /**
   * Consulted by bank id when the row carries no bank name of its own.
   */
  bankNames: ReadonlyMap<string, string>;
  formDate: string | null;
  /** Also lists archived payments. */
  includeArchived?: boolean;
}

/** A sale with all that is said of it; the few that are shown become DTOs. */
export interface AssessedSale {
  row: DdTransactionRow;
  /**
   * Holds one of the two keys, and readers tell them apart with 'frozen' in calculation. The two
   * shapes name their figures differently, so reading one takes that test first.
   */
  calculation: { frozen: DdDestek } | { current: DestekSonucu };
  /** Why a frozen calculation no longer fits. */
  outdated: string | null;
  documents: ReturnType<typeof checkDocuments>;
  payments: DdOdeme[];
  payment: ReturnType<typeof odemeKontrol>;
}

/** As many sales as are worked through within a frame. */
const SALES_AT_ONCE = 100;

/** The sales of one file. Their documents and payments are read at once, however many sales there are. */
export function* assessSales(
  db: Db,
  rows: readonly DdTransactionRow[],
  view: SaleView,
): Steps<AssessedSale[]> {
  // The bare yields hand control back between the two reads, so that whoever runs the steps can
  // let other work in.
  const ids = rows.map(({ id }) => id);
  yield;
  const documents = Map.groupBy(listDdDocuments(db, ids), ({ document }) => document.transactionId);
  yield;
  const payments = Map.groupBy(
    listDdPayments(db, ids, view.includeArchived),
    ({ transactionId }) => transactionId,
  );
  const assessed: AssessedSale[] = [];
  for (const row of rows) {
    // assessed grows by one with each row, so this pauses before the rows at index 0, 100, 200 and
    // so on: 250 rows give three pauses.
    if (assessed.length % SALES_AT_ONCE === 0) yield;
    // A sale without documents or payments has no group in the maps; an empty list stands in, and
    // the checklist is still worked out.
    assessed.push(assess(row, documents.get(row.id) ?? [], payments.get(row.id) ?? [], view));
  }
  return assessed;
}

function assess(
  row: DdTransactionRow,
  storedDocuments: readonly ListedDdDocument[],
  storedPayments: readonly DdPaymentRow[],
  view: SaleView,
): AssessedSale {
  const frozen = dondurulmusHesap(row);
  const payments = storedPayments.map(toOdemeDto);
  // Without a frozen calculation this stays null: a fresh one is made with today's parameters and
  // can't be out of date.
  const outdated = frozen && outdatedSale(row, frozen, payments, view);
  return {
    row,
    calculation: frozen
      ? { frozen: settledFigures(frozen, outdated) }
      : { current: islemHesabi(row, view.parameters, view.limitsOn, view.formDate) },
    outdated,
    documents: checkDocuments(row, storedDocuments, view),
    payments,
    payment: odemeKontrol({
      tur: row.kind,
      islemTarihi: row.saleDate,
      bugun: view.today,
      odemeKaydiVar: sumOf(payments, 'odendi') !== null,
      parametreler: view.parameters,
    }),
  };
}

/**
 * Both sides of the comparison pass through here, so they can't differ by label or formatting.
 * Violations enter by their count, not by their wording.
 */
const basisOf = (netSupport: FigureDto, violations: readonly string[]): Basis => ({
  'net destek': formatTRY(netSupport.value),
  'sağlanmayan koşul': formatInteger(violations.length),
});

/** Why a realised sale gives another support today: a rate or its file's form date was corrected since. */
function outdatedSale(
  row: DdTransactionRow,
  { request, conditionViolations }: DdDestek,
  payments: readonly DdOdeme[],
  { parameters, formDate }: SaleView,
): string | null {
  const { netSupport } = request;
  // What the bank has paid as it was calculated is settled.
  const isPaid = netSupport.value !== null && sumOf(payments, 'odendi') === minorOf(D(netSupport.value));
  // Compared are active, realised sales whose frozen support is known and not paid to the exact
  // amount. With support of 100000 minor units, payments of 60000 and 40000 settle it, while 60000
  // alone leaves it open to comparison. No payment at all gives null, which never equals an
  // amount.
  if (netSupport.value === null || isPaid || row.status !== 'aktif' || row.state !== 'gerceklesti')
    return null;
  // Limits are passed as null, unlike in assess, so limit entries made since the sale don't enter
  // the comparison. The parameters and the form date are today's.
  const today = islemHesabi(row, parameters, null, formDate);
  return outdatedBy(
    'Gerçekleşen satışın destek hesabı',
    basisOf(netSupport, conditionViolations),
    basisOf(toFigureDto(today.talep.netDestek), today.kosulIhlalleri),
    'Satışı iptal edip hazırlığa döndürün ve yeniden gerçekleşti olarak kaydedin.',
  );
}

/**
 * Runs the steps through without pausing. One row gives one sale, so the throw mainly satisfies
 * the type, which allows for an empty list.
 */
export function toIslemDto(db: Db, row: DdTransactionRow, view: SaleView): DdIslem {
  const [sale] = atOnce(assessSales(db, [row], view));
  if (!sale) throw new Error('Döviz satışının görünümü oluşmadı.');
  return islemDto(sale, view.bankNames);
}

/** The checklist of the sale's kind with what is recorded of it. */
function checkDocuments(
  { kind, saleDate }: Pick<DdTransactionRow, 'kind' | 'saleDate'>,
  stored: readonly ListedDdDocument[],
  { today, parameters }: Pick<SaleView, 'today' | 'parameters'>,
) {
  // Stored states go through documentStateOf first, so a state that isn't known is checked as
  // 'bekliyor'.
  const check = belgeKontrol({
    tur: kind,
    islemTarihi: saleDate,
    bugun: today,
    kayitlar: stored.map(({ document }) => ({
      kod: document.code,
      durum: documentStateOf(document.docState),
    })),
    parametreler: parameters,
  });
  // The stored documents travel with the result because documentDtos needs them to fill in the
  // checklist's rows.
  return { ...check, stored };
}

/**
 * The checklist decides what is listed and in which order. A row without a stored document gets
 * undefined, and a stored document whose code isn't on the checklist doesn't appear.
 */
const documentDtos = ({ satirlar, stored }: ReturnType<typeof checkDocuments>): DdBelge[] =>
  satirlar.map((row) =>
    belgeDto(
      row,
      stored.find(({ document }) => document.code === row.kod),
    ),
  );

/**
 * The same list as in a sale's DTO, for callers that need no calculation or payments.
 */
export const saleDocuments = (...asked: Parameters<typeof checkDocuments>): DdBelge[] =>
  documentDtos(checkDocuments(...asked));

/**
 * Null means that no active payment of the kind exists, which differs from a sum of 0; callers
 * rely on this to fall back or to tell whether a payment is recorded. Active payments of 500 and
 * 700 with an archived one of 300 give 1200.
 */
function sumOf(payments: readonly DdOdeme[], kind: DdOdemeTuru): number | null {
  const ofKind = payments.filter((payment) => payment.kind === kind && payment.status === 'aktif');
  return ofKind.length ? ofKind.reduce((sum, { amountMinor }) => sum + amountMinor, 0) : null;
}

/** What the sale adds to its file's state: nothing once it is archived, cancelled or only tried out. */
export function standingOf({ row, calculation, documents, payment }: AssessedSale) {
  const active = row.status === 'aktif';
  // Governs the figures on calculation, conditions and documents. Overdue payments have their own
  // test below, which asks for a realised sale.
  const counts = active && isYuruyenIslem(row.state);
  const [netSupport, violations] =
    'frozen' in calculation
      ? [calculation.frozen.request.netSupport.value, calculation.frozen.conditionViolations]
      : [calculation.current.talep.netDestek.value, calculation.current.kosulIhlalleri];
  // A net support of null is a missing calculation, while a support of zero counts as calculated.
  return {
    missingCalculations: counts && netSupport === null ? 1 : 0,
    conditionViolations: counts ? violations.length : 0,
    missingDocuments: counts ? documents.eksikSayisi : 0,
    overdueDocuments: counts ? documents.gecikenSayisi : 0,
    overduePayments: active && row.state === 'gerceklesti' && payment.gecikti ? 1 : 0,
  };
}

export function islemDto(sale: AssessedSale, bankNames: ReadonlyMap<string, string>): DdIslem {
  const { row, payment, payments, outdated } = sale;
  // Brings a fresh result into the shape of a frozen one, so the rest of the DTO is built the same
  // way for both.
  const calculation =
    'frozen' in sale.calculation ? sale.calculation.frozen : destekDto(sale.calculation.current, row.kind);
  const { value: netSupport } = calculation.request.netSupport;
  // Taken from standingOf rather than from the checks themselves, so a sale shows the same counts
  // as it adds to its file.
  const { missingDocuments, overdueDocuments, overduePayments } = standingOf(sale);
  // The row is spread first so that the cleaned and derived values below replace its raw columns.
  // A recorded expectation outranks the calculated support; paid and refunded sums fall back to 0
  // instead.
  return {
    ...row,
    status: statusOf(row.status),
    bankName: row.bankName ?? bankNames.get(row.bankId ?? '') ?? null,
    deductions: parseDeductions(row.deductionsJson),
    calculation,
    calculationFrozen: 'frozen' in sale.calculation,
    outdated,
    documents: documentDtos(sale.documents),
    missingDocuments,
    overdueDocuments,
    payment: {
      dueDate: payment.sonGun,
      overdue: overduePayments > 0,
      daysLeft: payment.kalanGun,
      note: payment.not,
    },
    payments,
    expectedSupportMinor: sumOf(payments, 'beklenen') ?? minorOf(netSupport === null ? null : D(netSupport)),
    paidSupportMinor: sumOf(payments, 'odendi') ?? 0,
    refundedSupportMinor: sumOf(payments, 'iade') ?? 0,
  };
}
