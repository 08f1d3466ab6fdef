/*
 * Answers three ledger report requests: an aging of open balances, an adat report for one fiscal
 * year, and a document-by-document comparison of two uploads. Each report is a generator that runs
 * in the prepare step, and the handler then only passes on its result. Aging and adat first let
 * muavinUntil choose the ledger, and answer with an unavailable result and a reason when none can
 * be had. The comparison works on two named uploads instead and throws when they don't fit
 * together. Aging runs through agingInOwnCurrency to agingOf, which keeps the last whole-ledger
 * result per database, so paging, searching and sorting don't calculate it again.
 */
import { setImmediate } from 'node:timers/promises';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { computeAdat } from '#shared/belge/muavin/adat.ts';
import { ADAT_ACCOUNT_GROUPS } from '#shared/belge/muavin/groups.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  musteriAdatReport,
  musteriAgingReport,
  musteriReconcileReport,
} from '#shared/contracts/musteri/ledger-reports.ts';
import { orderedInSteps, type SortValue } from '#shared/data/list-order.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  AGING_BUCKETS,
  AGING_PAGE_SIZE,
  agedGroup,
  ONLY_COUNTERPARTIES,
} from '#shared/musteri/muavin/aging.ts';
import { reconcileByDocument } from '#shared/musteri/muavin/reconcile.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { type ChosenLedger, muavinUntil } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { ledgerCurrencies, MUAVIN_DONEM_YOK_NEDENI } from '../../db/stores/belge/current-ledger.ts';
import { getLedgerBatchDetail, type LedgerBatchDetail } from '../../db/stores/belge/ledger-batches.ts';
import { hasCounterparty } from '../../db/stores/belge/ledger-entries.ts';
import { holdsBothSides } from '../../db/stores/belge/newer-uploads.ts';
import { entriesOfYear, missingBeforeYear } from '../../db/stores/belge/standing-balances.ts';
import { listLedgerLinks } from '../../db/stores/musteri/customer-ledger-links.ts';
import { namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { assertCustomerAccess, assertMuavinOkuma, requireCustomer } from '../access.ts';
import { resolveAdatRate } from './adat-rate.ts';
import { type Aging, agingOfLedger } from './aging.ts';
import { batchSource, hasDebitAndCredit, uploadEntries } from './entries.ts';
import { linkDoubts, linkedCustomers } from './links.ts';
import { namedAmong, paidInOtherCurrency } from './other-currency.ts';
import { toLedgerBatch } from './upload.ts';

/**
 * The generators yield between steps and withPauses is given setImmediate as its pause, so a large
 * ledger doesn't have to hold up the event loop from start to end.
 */
export function registerLedgerCalculations(router: Router): void {
  router.handle(musteriAgingReport, (_input, _ctx, report: ResultOf<typeof musteriAgingReport>) => report, {
    prepare: (input, ctx) => withPauses(agingReport(input, ctx), setImmediate),
  });
  router.handle(musteriAdatReport, (_input, _ctx, report: ResultOf<typeof musteriAdatReport>) => report, {
    prepare: (input, ctx) => withPauses(adat(input, ctx), setImmediate),
  });
  router.handle(
    musteriReconcileReport,
    (_input, _ctx, report: ResultOf<typeof musteriReconcileReport>) => report,
    { prepare: (input, ctx) => withPauses(reconcile(input, ctx), setImmediate) },
  );
}

/**
 * Has the same keys as a successful aging or adat answer, so a caller can spread it and override
 * batch and note when a ledger was found but has nothing for the customer.
 */
const unavailable = (reason: string) => ({ batch: null, available: false, reason, note: null, report: null });

function* agingReport(
  input: InputOf<typeof musteriAgingReport>,
  ctx: HandlerContext,
): Steps<ResultOf<typeof musteriAgingReport>> {
  assertMuavinOkuma(ctx);
  const { db } = ctx;
  if (!input.periodId && !input.batchId) return unavailable(MUAVIN_DONEM_YOK_NEDENI);
  const choice = yield* muavinUntil(db, { ...input, group: agedGroup(input), currency: input.para });
  if (choice.durum === 'eksik') return unavailable(choice.neden);
  // Links are taken as they stand on the report's asOf date. The map is read with canonical codes,
  // which is why later lookups go through canonicalCode.
  const linked = linkedCustomers(db, input.companyId)(input.asOf);

  const customer = input.customerId && requireCustomer(ctx, input.customerId);
  // Without a customerId this stays falsy, which means no restriction. An empty array is truthy
  // and means a customer without a linked code, so the next check must test the length and not
  // just the value.
  const ownKeys = customer && [...linked].flatMap(([key, { id }]) => (id === customer.id ? key : []));
  if (ownKeys && !ownKeys.length)
    return {
      ...unavailable(
        'Bu müşteriye bağlı cari kodu yok. Cari Yaşlandırma ve Adat ekranında cari kodunu müşteriye bağlayın.',
      ),
      batch: toLedgerBatch(choice.muavin.detail),
      note: choice.muavin.not,
    };
  // A code asked for by name wins over the customer's linked codes; null stands for every
  // counterparty.
  const keys = input.counterpartyCode ? [input.counterpartyCode] : ownKeys || null;

  const { muavin, aging } = yield* agingInOwnCurrency(db, choice.muavin, input, keys);
  // The chosen ledger can consist of several batches, so a code counts as known when it occurs in
  // at least one of them.
  const isKnown = (code: string) => muavin.partiler.some(({ batch }) => hasCounterparty(db, batch.id, code));
  // No entries alone is not a reason to refuse: a linked code that occurs in the ledger still gets
  // a normal report, if an empty one. Only when none of the linked codes is known does the user
  // get the advice to link another.
  if (ownKeys && !aging.entryCount && !ownKeys.some(isKnown))
    return {
      ...unavailable(
        `Bu müşteriye bağlı cari kodu (${ownKeys.join(', ')}) muavinde yok. Yalnız avansı varsa avans hesabının kodunu (340), hesap planı değiştiyse yeni cari kodunu Cari Yaşlandırma ve Adat ekranında müşteriye bağlayın; avanslar orada Borçlar yönündedir.`,
      ),
      batch: toLedgerBatch(muavin.detail),
      note: muavin.not,
    };
  // The code lists and facts serve only the calculation and are taken out here, so that totals
  // holds just what goes into the answer.
  const { rows: aged, partyCodes: _, facts: __, ...totals } = aging;
  const paid = yield* paidInOtherCurrency(db, muavin, { ...input, accountPrefix: agedGroup(input) });
  const wanted = normalizeForSearch(input.ara.trim());
  // The search narrows the rows but not the totals, which stay those of the whole aging. With 200
  // rows and 12 matches, rowCount is 200 and foundCount is 12.
  const found = wanted
    ? aged.filter(({ key, name }) => normalizeForSearch(`${key} ${name}`).includes(wanted))
    : aged;
  // Sorting comes before slicing, or each page would be ordered only within itself.
  const ordered = yield* orderedInSteps(found, input.sira, AGING_VALUES);
  const customerOf = (code: string) => linked.get(canonicalCode(code));
  const page = ordered.slice(input.offset, input.offset + AGING_PAGE_SIZE);
  // A row can stand for several codes. The first of them that has a link names the customer, and
  // the code list itself is not sent.
  const rows = page.map(({ keys: codes, ...row }) => ({
    ...cappedFigures(row),
    linkedCustomer: codes.map(customerOf).find(Boolean) ?? null,
  }));
  // Link doubts are worked out for the rows of this page only, so these notes can differ from page
  // to page.
  const doubts = linkDoubts(
    db,
    input.companyId,
  )(page.map(({ key, name }) => ({ key, name, customer: customerOf(key) })));
  return {
    batch: toLedgerBatch(muavin.detail),
    available: true,
    reason: null,
    note: muavin.not,
    report: {
      ...figuresToDto(totals),
      notes: [...doubts, ...namedAmong(paid, aged), ...totals.notes],
      rows,
      rowCount: aged.length,
      foundCount: found.length,
    },
  };
}

/** In the currency that counts for all; a counterparty who has nothing there may have a debt in another one. */
function* agingInOwnCurrency(
  db: Db,
  muavin: ChosenLedger,
  input: InputOf<typeof musteriAgingReport>,
  keys: readonly string[] | null,
): Steps<{ muavin: ChosenLedger; aging: Aging }> {
  const usual = { muavin, aging: yield* agingOf(db, muavin, input, keys) };
  // Another currency is tried only if particular codes were asked for, neither a batch nor a
  // currency was fixed, and the usual ledger has no entries for them.
  if (!keys || input.batchId || input.para || usual.aging.entryCount) return usual;
  const { companyId, asOf: until } = input;
  for (const currency of ledgerCurrencies(db, { companyId, accounts: [agedGroup(input)], until })) {
    // False for the currency already tried, which the next line skips together with currencies
    // that have no usable ledger.
    const other = currency !== muavin.currency && (yield* muavinUntil(db, { ...input, currency }));
    if (!other || other.durum === 'eksik') continue;
    const aging = yield* agingOf(db, other.muavin, input, keys);
    // The first currency with entries wins, so the order of ledgerCurrencies matters. The ledger
    // goes back with the aging, because the caller takes batch and note from it.
    if (aging.entryCount) return { muavin: other.muavin, aging };
  }
  return usual;
}

type AgedRow = Aging['rows'][number];

/** An empty bucket has no amount. */
const bucketOf =
  (wanted: string) =>
  ({ buckets }: AgedRow) => {
    // A missing bucket and a zero amount both become null, so they sort alike.
    const { value = null } = buckets.find(({ code }) => code === wanted)?.amount ?? {};
    return value?.isZero() ? null : value;
  };

/**
 * Maps each sort key to the value it sorts by. The bucket codes are sort keys too, so a new entry
 * in AGING_BUCKETS becomes sortable without a change here.
 */
const AGING_VALUES: Readonly<Record<string, (row: AgedRow) => SortValue>> = {
  kod: ({ key }) => key,
  unvan: ({ name }) => name,
  bakiye: ({ balance }) => balance.value,
  enEski: ({ oldestOpenDate }) => oldestOpenDate,
  ...Object.fromEntries(AGING_BUCKETS.map(({ code }) => [code, bucketOf(code)])),
};

/** The last one, so that its other pages are there at once. The entries that it was made of never change. */
const lastAging = new WeakMap<Db, { of: string; aging: Aging }>();

type PartyCodes = Aging['partyCodes'];

/** The codes of whoever has held one another's: whose an opening is, only all of them together tell. */
function codesHeldWith(parties: PartyCodes, all: PartyCodes): string[] {
  const codesOf = ({ codes, former }: PartyCodes[number]) => [...codes, ...former];
  const holders = new Map<string, PartyCodes>();
  for (const party of all)
    for (const code of codesOf(party)) holders.set(code, [...(holders.get(code) ?? []), party]);
  // Example: the first party has code A and formerly B, the second has B and formerly C. Starting
  // from the first, the set is A, B; reading B brings in the second party and with it C. A set
  // holds each code once, so the loop ends when no holder adds a new one.
  const held = new Set(parties.flatMap(codesOf));
  // The set grows while it is read.
  for (const code of held) for (const other of (holders.get(code) ?? []).flatMap(codesOf)) held.add(other);
  return [...held];
}

/**
 * With keys, it first calls itself without them to learn which codes belong together, then
 * calculates for those codes. Only the result without keys is kept in lastAging.
 */
function* agingOf(
  db: Db,
  muavin: ChosenLedger,
  input: InputOf<typeof musteriAgingReport>,
  keys: readonly string[] | null,
): Steps<Aging> {
  const { companyId, asOf, direction, accountPrefix } = input;
  if (keys) {
    // Whose codes belong together is known from all of them.
    const { partyCodes, facts: ofAll } = yield* agingOf(db, muavin, input, null);
    const holding = (
      wanted: ReadonlySet<string>,
      codesOf: (party: PartyCodes[number]) => readonly string[],
    ) => partyCodes.filter((party) => codesOf(party).some((key) => wanted.has(canonicalCode(key))));
    const wanted = new Set(keys.map(canonicalCode));
    const present = holding(wanted, ({ codes }) => codes);
    // Nobody has linked the code under which a new chart of accounts carries the customer on.
    const held = new Set(present.flatMap(({ codes }) => codes.map(canonicalCode)));
    // Codes that no party holds now are looked for among former codes. If A and B are asked for
    // and B is only a former code of some party, that party is added to those holding A.
    const gone = new Set([...wanted].filter((code) => !held.has(code)));
    const parties = [...new Set([...present, ...holding(gone, ({ former }) => former)])];
    // The codes asked for stay in even when no party has them, so the list never becomes empty
    // through a failed match.
    const own = [...new Set([...keys, ...parties.flatMap(({ codes }) => codes)])];
    const former = codesHeldWith(parties, partyCodes);
    return yield* agingOfLedger(db, muavin, {
      companyId,
      asOf,
      direction,
      accountPrefix,
      keys: own,
      formerCodes: former,
      needsAll: parties.some(({ isCollected }) => isCollected),
      ofAll,
    });
  }
  const links = listLedgerLinks(db, { companyId }).map(({ id, version }) => [id, version]);
  const years = listFiscalPeriods(db, companyId).map(({ startDate, endDate }) => [startDate, endDate]);
  // Everything that can change the result has to be in this text: a link with a new version or a
  // fiscal period with other dates must not get the old aging.
  const of = JSON.stringify([muavin.basis, years, links, asOf, direction, accountPrefix]);
  const last = lastAging.get(db);
  // The same object is handed out again, so callers must not change it.
  if (last?.of === of) return last.aging;
  const aging = yield* agingOfLedger(db, muavin, { companyId, asOf, direction, accountPrefix, keys: null });
  // Stored only once complete. Since the calculation pauses, another request may store its own in
  // between; the last to finish stays, and each still returns its own.
  lastAging.set(db, { of, aging });
  return aging;
}

function* adat(
  input: InputOf<typeof musteriAdatReport>,
  ctx: HandlerContext,
): Steps<ResultOf<typeof musteriAdatReport>> {
  assertMuavinOkuma(ctx);
  const { year, accountPrefix, ratePercent } = input;
  if (!ADAT_ACCOUNT_GROUPS.includes(accountPrefix))
    throw fieldError(
      'accountPrefix',
      `Adat hesabı ${ADAT_ACCOUNT_GROUPS.join(', ')} gruplarından biri olmalıdır.`,
    );
  if (!input.periodId && !input.batchId) return unavailable(MUAVIN_DONEM_YOK_NEDENI);
  const days = namedFiscalYear(ctx.db, input.companyId, year, input.periodId);
  // The ledger is chosen as of the last day of the fiscal year, not of today.
  const choice = yield* muavinUntil(ctx.db, { ...input, asOf: days.endDate, currency: input.para });
  if (choice.durum === 'eksik') return unavailable(choice.neden);
  const { detail, kapsam, not: note } = choice.muavin;
  const batch = toLedgerBatch(detail);
  const { rate, notes } = resolveAdatRate(ctx.db, { year, days }, ratePercent);
  // A rate of kind parametre holds for TRY only. For another currency the report is still made,
  // but with a null rate and a note asking for one by hand.
  const unfit = rate?.kind === 'parametre' && batch.currency !== 'TRY';
  if (unfit)
    notes.push(
      `Muavin ${batch.currency} cinsindendir, emsal oran ise Türk lirası içindir; bu para birimine uyan oranı elle yazın.`,
    );
  // Shared by both reads below, so that the entries and the check for what is missing before the
  // year cover the same company, accounts and days.
  const asked = { companyId: input.companyId, accountPrefix, days };
  const entries = yield* entriesOfYear(ctx.db, choice.muavin, asked);
  const report = computeAdat(entries, {
    year,
    days,
    accountPrefix,
    rate: unfit ? null : rate,
    missingBefore: yield* missingBeforeYear(ctx.db, choice.muavin, asked),
    coverageEnd: kapsam?.to ?? null,
    batchSource: batchSource('Muavin yüklemesi', detail),
  });
  return {
    batch,
    available: true,
    reason: null,
    note,
    report: { ...figuresToDto(report), notes: [...notes, ...report.notes] },
  };
}

function resolveBatch(db: Db, companyId: string, batchId: string): LedgerBatchDetail {
  const detail = getLedgerBatchDetail(db, batchId);
  // An upload that doesn't exist gives undefined here, which also differs from companyId, so it
  // gets the same error as one of another company.
  if (detail?.batch.companyId !== companyId)
    throw new ZvError('BULUNAMADI', 'Yükleme bulunamadı. Listeyi yenileyin.');
  if (detail.batch.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Bu yükleme arşivde; hesaplara katılmaz. Önce arşivden çıkarın.');
  return detail;
}

function* reconcile(
  { companyId, bookBatchId, otherBatchId, counterpartyCode: code }: InputOf<typeof musteriReconcileReport>,
  ctx: HandlerContext,
): Steps<ResultOf<typeof musteriReconcileReport>> {
  assertCustomerAccess(ctx);
  const { db } = ctx;
  if (bookBatchId === otherBatchId)
    throw new ZvError('DOGRULAMA', 'Defter ve karşı liste için aynı yükleme seçilemez.');
  const [book, other] = [resolveBatch(db, companyId, bookBatchId), resolveBatch(db, companyId, otherBatchId)];
  // Amounts are compared as they stand, without conversion, so both uploads must be in one
  // currency.
  if (book.batch.currency !== other.batch.currency)
    throw new ZvError(
      'DOGRULAMA',
      `Defter ${book.batch.currency}, karşı liste ${other.batch.currency} cinsinden. Aynı para biriminde iki yükleme seçin.`,
    );
  // A customer's own statement has no codes, or his code for us.
  const isHis = code !== null && !hasCounterparty(db, other.batch.id, code);
  // The book is always narrowed to the code. The other list is narrowed only if the code occurs in
  // it; otherwise the filter would leave nothing to compare, so all of it is taken.
  const report = yield* reconcileByDocument(
    yield* uploadEntries(db, book.batch, code),
    yield* uploadEntries(db, other.batch, isHis ? null : code),
    {
      haveSides: [book, other].every(({ batch }) => hasDebitAndCredit(batch)),
      bookSource: batchSource('Defter', book),
      otherSource: batchSource('Karşı liste', other),
      bookDays: book.batch,
      otherDays: other.batch,
    },
  );
  // Notes are added before the report is converted for the answer. With a code, the note says how
  // the other list was treated; without one, a note is added only if at least one upload holds
  // both sides.
  if (code)
    report.notes.push(
      isHis
        ? `Karşı listede ${code} kodu geçmediği için liste bu carinin ekstresi sayıldı ve bütünüyle karşılaştırıldı.`
        : `Cari kodu süzgeci (${code}) iki listede de uygulandı; karşı listede cari kodu farklı yazılmışsa süzgeçsiz karşılaştırın.`,
    );
  else if ([book, other].some(({ batch }) => holdsBothSides(db, batch)))
    report.notes.push(ONLY_COUNTERPARTIES);
  return { bookBatch: toLedgerBatch(book), otherBatch: toLedgerBatch(other), report: figuresToDto(report) };
}
