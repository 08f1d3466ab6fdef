/*
 * Makes the four cash cards (balances, payments, forecast, maturities) from one load of cash
 * records. nakitCardsOf runs the daily finance once, feeds its due items into a separate short
 * forecast for the cash card, and passes the results on to one function for each card. Accounts
 * with an invalid, stale or unknown free amount stay out of the sums but are named in notes, so a
 * total shows what it lacks. When records are absent, the cards show waiting figures in place of
 * zeros. lockedCashCards gives the same shape without any records.
 */
import { sumTry } from '#shared/kur/lira-value.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { type Figure, missing, partial } from '#shared/money/figure.ts';
import { type AccountView, balanceTotals } from '#shared/nakit/daily/balances.ts';
import { type DailyFinance, dailyFinance } from '#shared/nakit/daily/daily-finance.ts';
import { type CashForecast, cashForecast } from '#shared/nakit/daily/forecast.ts';
import { maturityCalendar } from '#shared/nakit/periods/maturity-calendar.ts';
import { DAILY_CARD_WINDOWS } from '#shared/nakit/thresholds.ts';
import {
  filled,
  locked,
  lockedFigure,
  step,
  waiting,
  waitingFigure,
} from '#shared/ozet/overview/card-state.ts';
import type { OverviewSummary, TaxDeadline } from '#shared/ozet/overview/cards.ts';
import { VERGI_SON_GUN_PENCERESI_GUN } from '#shared/takvim/vergi/calendar.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { NakitData } from '../../../nakit/records/cash-data.ts';
import { mizandanNakit } from './trial-balance-cash.ts';
import { ITEM_LIMIT, type OverviewView } from './view.ts';

/**
 * The horizon of the forecast behind the cash card's collections; the forecast card uses the one
 * that dailyFinance makes.
 */
const COLLECTION_WINDOW_DAYS = 7;
const MATURITY_COUNT = 10;
const DAILY_FINANCE = '/nakit/gunluk-finans';
const PRODUCTS = '/banka/urun-riskleri';
const CASH_LINK = { path: '/nakit/bakiye-ve-bloke' };
const PAYMENTS_LINK = { path: DAILY_FINANCE, search: { sekme: 'odenecekler' } };
const FORECAST_LINK = { path: DAILY_FINANCE, search: { sekme: 'bakiye' } };
const MATURITIES_LINK = { path: '/nakit/vade-takvimi' };

const PAYMENTS_WAITING_NOTE = 'Ürün veya taksit planı girilmediği için ödeme kartları hesaplanmadı.';
const FORECAST_WAITING_NOTE = 'Bakiye veya beklenen tahsilat girilmediği için nakit tahmini hesaplanmadı.';

type CashCards = Pick<OverviewSummary, 'cash' | 'payments' | 'forecast' | 'maturities'>;

/**
 * The tax deadlines are passed in because the caller also needs them for its own tax card. Their
 * window is reported as 0 days when the uyum module is closed.
 */
export function nakitCardsOf(view: OverviewView, data: NakitData, taxDeadlines: TaxDeadline[]): CashCards {
  // Both calculations must see the cash flow items with the promises in them, or the week's
  // collections and the forecast card would differ. maturitiesCard and the sums still take the
  // data as loaded.
  const records = { ...data, cashflowItems: data.cashflowWithPromises };
  const finance = dailyFinance(records);
  // Needs finance first: the payments due there are the ones this forecast counts.
  const week = cashForecast({ ...records, dueItems: finance.due, horizonDays: COLLECTION_WINDOW_DAYS });
  return {
    cash: cashCard(view, data, heldAccounts(finance.balances.accounts), week),
    payments: paymentsCard(data, finance),
    forecast: forecastCard(finance),
    maturities: {
      ...maturitiesCard(data),
      taxDeadlines,
      taxWindowDays: view.closed.uyum ? 0 : VERGI_SON_GUN_PENCERESI_GUN,
    },
  };
}

/** The nothing in closed accounts doesn't tell what the others hold. */
function heldAccounts(accounts: readonly AccountView[]): readonly AccountView[] {
  // A closed account stays as long as its total isn't zero. Of an open account with 0, a closed
  // one with 0 and a closed one with 500, the first and the last are kept. If that leaves none,
  // all are returned, so the card doesn't claim that no balance was entered.
  const held = accounts.filter(({ row }) => row.closedFrom === null || row.totalMinor !== 0n);
  return held.length ? held : accounts;
}

/**
 * The one test for what enters a sum. The sums, the totals by currency and the notes all use it,
 * so an account is either counted or explained.
 */
const isUsable = ({ invalid, stale, free }: AccountView): boolean =>
  !invalid && !stale && free.value !== null;

const accountName = ({ companyId, bankId, currency }: AccountView, { labeler }: NakitData): string =>
  `${labeler.company(companyId)} · ${bankId ? labeler.bank(bankId) : 'Kasa'} · ${currency}`;

function excludedNote(account: AccountView, data: NakitData): string {
  const name = accountName(account, data);
  // The order picks the cause to name: an account that is both invalid and stale is reported for
  // its blocked amount. The last text is left for a free amount that is unknown for another
  // reason.
  if (account.invalid)
    return `${name} bakiyesinde bloke tutarı toplamı aştığı için serbest tutar hesaplanmadı.`;
  return account.stale
    ? `${name} bakiyesi ${account.ageDays} günlüktür; güncel olmadığı için toplama alınmadı.`
    : `${name} için serbest tutar hesaplanamadı.`;
}

/**
 * Adds the usable accounts in lira at the rates of the data's day. With 3 accounts of which 1 is
 * stale, the result is the sum of 2, marked as partial with the third one's name.
 */
function sumFreeTry(accounts: readonly AccountView[], data: NakitData): Figure {
  const usable = accounts.filter(isUsable);
  const skipped = accounts.filter((account) => !isUsable(account));
  const names = skipped.map((account) => accountName(account, data));
  // Without a usable account the sum would be zero, which reads as no money. The figure is given
  // as missing instead, with the sources of the skipped accounts.
  if (!usable.length)
    return missing(
      'Güncel serbest bakiye olmadığı için TL karşılığı hesaplanmadı.',
      skipped.flatMap(({ total }) => total.sources),
      names,
      'para',
    );
  // The fallback to ZERO serves the type alone, as isUsable has already ruled out a null value.
  const sum = sumTry(
    usable.map(({ currency, free }) => ({ currency, amount: free.value ?? ZERO, sources: free.sources })),
    data.rateTable,
    data.asOf,
  );
  // If the conversion itself gave no value, its own figure is returned, so the reason for that
  // isn't lost behind the skipped names.
  return sum.value && names.length ? partial(sum.value, sum.sources, names, 'para') : sum;
}

function cashCard(
  view: OverviewView,
  data: NakitData,
  accounts: readonly AccountView[],
  week: CashForecast,
): CashCards['cash'] {
  // Null means that there are no accounts of this kind, so the row can be left out. Accounts that
  // exist but can't be used give a missing figure instead.
  const sumOfSome = (some: readonly AccountView[]) => (some.length ? sumFreeTry(some, data) : null);
  // Joins the accounts left out here with those that the data itself reports as uncounted.
  // excludedCount is taken from the full list before it is cut to ITEM_LIMIT, so the screen can
  // tell that there are more. accountCount doesn't include the uncounted ones.
  const excludedNotes = [
    ...accounts.filter((account) => !isUsable(account)).map((account) => excludedNote(account, data)),
    ...data.uncountedAccounts().map(({ message }) => message),
  ];
  return {
    ...(accounts.length
      ? filled()
      : waiting(
          'Kasa ve banka bakiyesi girilmediği için serbest nakit hesaplanmadı.',
          step(
            'Bakiye girin',
            'Nakit ve ödemeler > Bakiye ve Bloke ekranında kasa ve banka hesaplarının güncel bakiyesini girin.',
            CASH_LINK.path,
          ),
        )),
    ...cappedFigures({
      byCurrency: balanceTotals(accounts.filter(isUsable)).map(({ currency, free }) => ({
        currency,
        figure: free,
      })),
      tryEquivalent: {
        kasa: sumOfSome(accounts.filter(({ bankId }) => !bankId)),
        banka: sumOfSome(accounts.filter(({ bankId }) => bankId)),
        total: sumFreeTry(accounts, data),
        collections: week.byCurrency.length
          ? week.tryEquivalent.collections
          : missing(FORECAST_WAITING_NOTE, [], ['Beklenen tahsilat'], 'para'),
      },
    }),
    accountCount: accounts.length,
    excludedCount: excludedNotes.length,
    excludedNotes: excludedNotes.slice(0, ITEM_LIMIT),
    collectionsFrom: data.asOf,
    collectionsTo: week.horizonEnd,
    link: CASH_LINK,
    mizandan: mizandanNakit(view, accounts.length > 0),
  };
}

/**
 * Whether the card is filled depends on products being recorded, not on payments being due: with
 * products but nothing due, the zeros are real.
 */
function paymentsCard(
  { products }: NakitData,
  { cards, overdue, undated }: DailyFinance,
): CashCards['payments'] {
  if (products.length)
    return {
      ...filled(),
      cards: cappedFigures(cards),
      overdueCount: overdue.length,
      undatedCount: undated.length,
      link: PAYMENTS_LINK,
    };
  // One figure is shared by all windows. The windows keep their days and dates, so the card holds
  // its layout while it waits.
  const tryEquivalent = waitingFigure(PAYMENTS_WAITING_NOTE, ['Ürün ve taksit kaydı'], 'para');
  return {
    ...waiting(
      PAYMENTS_WAITING_NOTE,
      step(
        'İlk krediyi veya taksiti girin',
        'Banka > Ürün Bazlı Riskler ekranında taksit planı veya vadeli ürün girildiğinde ödemeler burada görünür.',
        PRODUCTS,
      ),
    ),
    cards: cards.map(({ days, from, to }) => ({ days, from, to, count: 0, byCurrency: [], tryEquivalent })),
    overdueCount: 0,
    undatedCount: 0,
    link: PAYMENTS_LINK,
  };
}

/**
 * A forecast without currencies counts as not yet entered, whatever its totals say.
 */
function forecastCard(finance: DailyFinance): CashCards['forecast'] {
  const forecast = cappedFigures(finance.forecast);
  if (forecast.byCurrency.length) return { ...filled(), forecast, link: FORECAST_LINK };
  // Without any currency the engine's totals are an exact zero.
  const awaited = (...inputs: string[]) => waitingFigure(FORECAST_WAITING_NOTE, inputs, 'para');
  return {
    ...waiting(
      FORECAST_WAITING_NOTE,
      step(
        'Bakiye ve tahsilat girin',
        'Günlük Finans > Bakiye ve tahsilatlar sekmesinden güncel bakiyeyi ve beklenen tahsilatı girin.',
        DAILY_FINANCE,
      ),
    ),
    forecast: {
      ...forecast,
      tryEquivalent: {
        balance: awaited('Bakiye'),
        collections: awaited('Beklenen tahsilat'),
        payments: awaited('Ödenecek kalem'),
        projected: awaited('Bakiye', 'Ödenecek kalem'),
      },
    },
    link: FORECAST_LINK,
  };
}

function maturitiesCard(data: NakitData) {
  // Only the maturities from the day on are asked for, so past ones are in neither the items nor
  // the total.
  const events = maturityCalendar({ ...data, range: 'upcoming' });
  // Tells two empty lists apart. If records exist but none is coming up, the card is filled with a
  // note; if there are none of the five kinds, it waits and points to the first entry.
  const hasRecords = [data.products, data.cheques, data.insurances, data.renewals, data.collaterals].some(
    ({ length }) => length,
  );
  return {
    ...(hasRecords
      ? filled(events.length ? null : 'Bugün ve sonrası için vadeli kayıt yok.')
      : waiting(
          'Ürün, çek, poliçe, yenileme veya teminat kaydı girilmediği için yaklaşan vade yok.',
          step(
            'İlk kaydı girin',
            'Ürün Bazlı Riskler, Alınan / Yazılan Çekler veya Sigortalar ekranından vadeli bir kayıt girin.',
            PRODUCTS,
          ),
        )),
    items: events.slice(0, MATURITY_COUNT).map(({ sources: [record], amount, ...event }) => ({
      ...event,
      bankName: event.bankId && data.labeler.bank(event.bankId),
      amount: amount && toFigureDto(amount),
      sourceTable: record?.table ?? null,
      sourceId: record?.id ?? null,
    })),
    total: events.length,
    link: MATURITIES_LINK,
  };
}

/**
 * Keeps the full shape of the cards, so the screen needs no special case. The day stands in for
 * both ends of each range, and nothing is read from the records.
 */
export function lockedCashCards(reason: string, asOf: string): CashCards {
  const state = locked(reason);
  // Amounts carry the reason for the lock; a plain zero would pass for a result. Kasa and banka
  // are null, as they are for an office without such accounts.
  const hidden = lockedFigure(reason);
  return {
    cash: {
      ...state,
      accountCount: 0,
      excludedCount: 0,
      excludedNotes: [],
      byCurrency: [],
      collectionsFrom: asOf,
      collectionsTo: asOf,
      tryEquivalent: { kasa: null, banka: null, total: hidden, collections: hidden },
      link: CASH_LINK,
      mizandan: null,
    },
    payments: {
      ...state,
      overdueCount: 0,
      undatedCount: 0,
      link: PAYMENTS_LINK,
      cards: DAILY_CARD_WINDOWS.value.map((days) => ({
        days,
        from: asOf,
        to: asOf,
        count: 0,
        byCurrency: [],
        tryEquivalent: hidden,
      })),
    },
    forecast: {
      ...state,
      link: FORECAST_LINK,
      forecast: {
        asOf,
        horizonEnd: asOf,
        byCurrency: [],
        undatedPayments: 0,
        notes: [],
        tryEquivalent: { balance: hidden, collections: hidden, payments: hidden, projected: hidden },
      },
    },
    maturities: { ...state, items: [], total: 0, link: MATURITIES_LINK, taxDeadlines: [], taxWindowDays: 0 },
  };
}
