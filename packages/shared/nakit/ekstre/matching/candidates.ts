import { installmentLabel } from '../../../banka/kredi/product.ts';
import { isRevolvingProduct } from '../../../banka/kredi/product-types.ts';
import type { Stored } from '../../../banka/kredi/records.ts';
import type { RiskOfProduct } from '../../../banka/kredi/remaining.ts';
import { payDayOf } from '../../../dates/due-day.ts';
import { bigIntToMinor, decimalToMinor } from '../../../money/minor.ts';
import { formatDateTR } from '../../../text/dates.ts';
import type { DuePayment } from '../../daily/due-payments.ts';
import { isOpenCheque } from '../../records/cheques.ts';
import type {
  EngineCheque,
  EnginePayment,
  EnginePromise,
  StoredCashflowItem,
} from '../../records/engine-records.ts';
import { paperTable } from '../../records/sources.ts';
import { isOpenCashflowItem } from '../../records/statuses.ts';
import type { CandidateKind, MatchTable, MoneyDirection } from '../vocabulary.ts';

/** An open record that a movement may settle, or one that was settled already and to which the movement belongs. */
export interface ReconcileCandidate {
  key: string;
  table: MatchTable;
  id: string;
  kind: CandidateKind;
  title: string;
  /** Empty where a credit that is repaid on any day has none. */
  dueDate: string;
  /** The working day after a due date on a weekend or holiday: the bank may book it on either. */
  payDay: string | null;
  /** What remains of it; positive. */
  amountMinor: number;
  currency: string;
  direction: MoneyDirection;
  /** Repaid on any day, whatever its maturity. */
  anyDay?: boolean;
  /** Its words, which are compared with a movement's. */
  text: string;
  version: number;
  /** Of a planned tax: the stamp duties that its return's slip may ask for with it. */
  dutiesMinor?: readonly number[];
  /** Of a tax that was planned by an estimate: what its return or slip asks for by now, and the same with stamp duties. */
  askedMinor?: readonly number[];
  /** Who pays it or is paid, where its text names him. */
  party?: string | null;
  /** From whom a cheque or note came, or to whom it was given: the bank may name another who holds it now. */
  paperOf?: string | null;
  /** Booked already: a match with it changes nothing else. */
  recorded?: true;
  /** The instalment or product that a recorded payment has paid. */
  paidFor?: string;
  /** The key of the item whose money an open promise tells of. */
  promisedItem?: string | null;
  /** The product whose current risk may hold the payment already. */
  risk?: RiskOfProduct | null;
  /** Of a loan that is paid back in one sum, with the interest since then. */
  borrowedOn?: string | null;
}

export const candidateKey = (table: string, id: string): string => `${table}:${id}`;

type Cheque = Stored<EngineCheque> & { version: number };
type Item = StoredCashflowItem & { version: number };

const joined = (...parts: (string | null)[]) => parts.filter(Boolean).join(' · ');

const PAPER_NAMES = {
  cek_alinan: 'Alınan çek',
  cek_yazilan: 'Yazılan çek',
  alacak_senedi: 'Alacak senedi',
  borc_senedi: 'Borç senedi',
};
const paperKind = ({ direction, isNote }: Pick<Cheque, 'direction' | 'isNote'>) =>
  direction === 'alinan' ? (isNote ? 'alacak_senedi' : 'cek_alinan') : isNote ? 'borc_senedi' : 'cek_yazilan';

export const chequeTitle = ({
  direction,
  chequeNo,
  bankName,
  counterparty,
  isNote,
}: Pick<Cheque, 'direction' | 'chequeNo' | 'bankName' | 'counterparty' | 'isNote'>): string =>
  `${PAPER_NAMES[paperKind({ direction, isNote })]} ${joined(chequeNo, bankName, counterparty)}`;

export const itemTitle = ({ title, counterparty }: Item): string => joined(title, counterparty);

export const maturityTitle = (productLabel: string | null): string =>
  `${productLabel ?? 'Ürün'} · ürün vadesi`;

export interface MatchedPromise extends EnginePromise {
  version: number;
}

export interface OpenRecords {
  duePayments: readonly DuePayment[];
  /** With the company's own notes. */
  cheques: readonly Cheque[];
  items: readonly Item[];
  /** What collected promises left of an item is what may still come. */
  collectedByItem: ReadonlyMap<string, bigint>;
  /** Those that are open and count beside the items. */
  promises: readonly MatchedPromise[];
  products: ReadonlyMap<
    string,
    { label: string | null; counterparty: string | null; usedDate: string | null; risk: RiskOfProduct | null }
  >;
  /** Of products and instalments, by their ids. */
  versions: ReadonlyMap<string, number>;
}

type Unkeyed = Omit<ReconcileCandidate, 'key'>;

function ofDuePayment(due: DuePayment, { products, versions }: OpenRecords): Unkeyed[] {
  const { productId, installmentId, currency } = due;
  const anyDay = isRevolvingProduct(due);
  const dueDate = due.dueDate ?? (anyDay ? '' : null);
  const id = installmentId ?? productId;
  const [product, version] = [products.get(productId), versions.get(id)];
  if (dueDate === null || !due.amountKnown || !product || !version) return [];
  const title = installmentId
    ? joined(product.label, installmentLabel(due.seqNo, due.installmentCount))
    : maturityTitle(product.label);
  return [
    {
      id,
      title,
      dueDate,
      payDay: due.payDay,
      anyDay,
      currency,
      version,
      table: installmentId ? 'installments' : 'products',
      kind: installmentId ? 'taksit' : 'urun',
      amountMinor: decimalToMinor(due.amount),
      direction: 'cikis',
      text: joined(title, product.counterparty),
      risk: installmentId ? null : product.risk,
      borrowedOn: installmentId ? null : product.usedDate,
    },
  ];
}

const common = ({ id, dueDate, amountMinor, currency, version }: Cheque | Item, title: string) => ({
  id,
  dueDate,
  payDay: payDayOf(dueDate),
  amountMinor,
  currency,
  version,
  title,
  text: title,
});

const ofCheque = (cheque: Cheque): Unkeyed => ({
  ...common(cheque, chequeTitle(cheque)),
  table: paperTable(cheque),
  kind: paperKind(cheque),
  paperOf: cheque.counterparty,
  direction: cheque.direction === 'alinan' ? 'giris' : 'cikis',
});

const ofItem = (item: Item, collected: ReadonlyMap<string, bigint>): Unkeyed => ({
  ...common(item, itemTitle(item)),
  amountMinor: item.amountMinor - bigIntToMinor(collected.get(item.id) ?? 0n),
  table: 'cashflow_items',
  kind: item.kind,
  party: item.counterparty,
  direction: item.kind === 'tahsilat' ? 'giris' : 'cikis',
});

export const promiseTitle = (counterparty: string): string => `Tahsilat sözü · ${counterparty}`;

const ofPromise = (promise: MatchedPromise): Unkeyed => ({
  id: promise.id,
  version: promise.version,
  currency: promise.currency,
  dueDate: promise.promisedDate,
  payDay: payDayOf(promise.promisedDate),
  amountMinor: bigIntToMinor(promise.amountMinor),
  title: promiseTitle(promise.counterparty),
  text: promise.comparedAs ?? promise.counterparty,
  table: 'collection_promises',
  kind: 'tahsilat_sozu',
  party: promise.comparedAs ?? promise.counterparty,
  direction: 'giris',
});

const keyed = (candidate: Unkeyed): ReconcileCandidate => ({
  ...candidate,
  key: candidateKey(candidate.table, candidate.id),
});

interface RecordedPayment
  extends Pick<
    Stored<EnginePayment>,
    'id' | 'productId' | 'installmentId' | 'paidDate' | 'amountMinor' | 'currency'
  > {
  title: string;
  description: string | null;
  version: number;
}

export const paymentTitle = (paidFor: string | null, paidDate: string): string =>
  `${paidFor ?? 'Ürün'} · ${formatDateTR(paidDate)} ödemesi`;

const onDayOfMoney = (candidate: Unkeyed, settledOn: string | null): Unkeyed => ({
  ...candidate,
  ...(settledOn && { dueDate: settledOn, payDay: settledOn }),
});

/** What was settled before its bank line came, on the day on which its money moved. */
export const recordedCandidates = (
  payments: readonly RecordedPayment[],
  {
    cheques,
    items,
    collectedByItem,
    promises,
  }: Pick<OpenRecords, 'cheques' | 'items' | 'collectedByItem' | 'promises'>,
): ReconcileCandidate[] =>
  [
    ...payments.map(
      ({
        id,
        title,
        paidDate,
        amountMinor,
        currency,
        version,
        productId,
        installmentId,
        description,
      }): Unkeyed => ({
        id,
        title,
        amountMinor,
        currency,
        version,
        table: 'payments',
        kind: installmentId ? 'taksit' : 'urun',
        dueDate: paidDate,
        payDay: paidDate,
        paidFor: installmentId ?? productId,
        direction: 'cikis',
        text: joined(title, description),
      }),
    ),
    ...cheques.map((cheque) => onDayOfMoney(ofCheque(cheque), cheque.settledOn)),
    ...items
      .filter(({ linkedTable }) => linkedTable !== 'cheques')
      .map((item) => onDayOfMoney(ofItem(item, collectedByItem), item.settledOn)),
    ...promises.map((promise) => ({
      ...onDayOfMoney(ofPromise(promise), promise.collectedDate),
      amountMinor: bigIntToMinor(promise.collectedMinor ?? promise.amountMinor),
    })),
  ].map((candidate) => ({ ...keyed(candidate), recorded: true }));

export const isCustomersPaper = ({ kind }: Pick<ReconcileCandidate, 'kind'>): boolean =>
  kind === 'cek_alinan' || kind === 'alacak_senedi';

/** What is still owed for the papers: a bounced or protested one may be paid late. */
export const owedPapers = (papers: readonly Cheque[]): ReconcileCandidate[] =>
  papers
    .filter((paper) => isOpenCheque(paper) || paper.status === 'karsiliksiz')
    .map(ofCheque)
    .map(keyed);

/** An item that stands for a cheque is left to its cheque. */
export const buildReconcileCandidates = (records: OpenRecords): ReconcileCandidate[] =>
  [
    ...records.duePayments.flatMap((due) => ofDuePayment(due, records)),
    ...records.cheques.filter(isOpenCheque).map(ofCheque),
    ...records.items
      .filter((item) => isOpenCashflowItem(item) && item.linkedTable !== 'cheques')
      .map((item) => ofItem(item, records.collectedByItem)),
    ...records.promises.map((promise) => ({
      ...ofPromise(promise),
      promisedItem:
        promise.linkedCashflowItemId && candidateKey('cashflow_items', promise.linkedCashflowItemId),
    })),
  ]
    .filter(({ amountMinor }) => amountMinor > 0)
    .map(keyed);

/** The screen that shows a matched record. */
export function routeOf(table: string, kind: CandidateKind | null, title: string): string | null {
  if (table === 'installments' || table === 'products') return '/banka/urun-riskleri';
  if (table === 'cheques')
    return kind === 'cek_yazilan' || title.startsWith('Yazılan')
      ? '/nakit/yazilan-cekler'
      : '/nakit/alinan-cekler';
  if (table === 'promissory_notes') return '/musteri/senetler';
  if (table === 'collection_promises') return '/musteri/tahsilat-plani';
  return table === 'cashflow_items' || table === 'payments' ? '/nakit/gunluk-finans' : null;
}
