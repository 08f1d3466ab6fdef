/*
 * Counts what the database holds of one company under each key it is asked about, with the day of
 * the latest change and, for some tax returns, the title of one that is lacking. A key first leads
 * to a table and a condition, which one shared query counts. Filed returns, or else book entries,
 * are counted apart and added to it. A lacking return is looked up last, since the question
 * depends on both counts. All of it reads and nothing is written.
 */
import { and, count, eq, max, notInArray, or, type SQL } from 'drizzle-orm';
import type { AnySQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { otherTaxIn } from '#shared/beyanname/records/other-tax.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { addMonthsClamped, monthEnd } from '#shared/dates/months.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import type { MerkezKayitAnahtari, MerkezKaynagi } from '#shared/takvim/merkez/catalogue.ts';
import type { KayitOzetleri } from '#shared/takvim/merkez/evaluate.ts';
import { calendarPeriod, periodsOfReturn } from '#shared/takvim/vergi/calendar.ts';
import type { Db } from '../../connection.ts';
import * as tables from '../../schema/index.ts';
import { listFiledReturns } from '../beyanname/declarations.ts';
import { notOfArchivedPeriod } from '../conditions.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import { GOES_ON, stillOn } from '../tesvik/running.ts';
import { type ReturnName, returnNameOf } from './asked-deadlines.ts';
import { taxRecords } from './filed-taxes.ts';
import { listSentCalendarReturns } from './office.ts';
import { getTaxCalendarRow, taxDeadlinesBetween } from './tax-calendar.ts';

const { declarations, merkezProfileAnswers, intercompanyEntries, taxCalculations } = tables;

export const listProfileAnswers = (db: Db, companyId: string) =>
  db.select().from(merkezProfileAnswers).where(eq(merkezProfileAnswers.companyId, companyId)).all();

/**
 * What the shared query needs of a table. One without `periodId` is counted without regard to
 * archived periods.
 */
type Counted = SQLiteTable &
  Record<'status' | 'updatedAt', AnySQLiteColumn<{ data: string }>> & { periodId?: AnySQLiteColumn };

/**
 * Rows in these states are not counted. The SQL `NOT IN` would also drop a row whose status is
 * null.
 */
const KAPALI_DURUMLAR = ['arsiv', 'iptal', 'kapali', 'reddedildi'];

/**
 * Intercompany entries are left out because they name two companies and have no single `companyId`
 * to compare. Of the other sources the type demands each, so that a new one doesn't compile until
 * it has its table here.
 */
const KAYNAKLAR: Readonly<
  Record<Exclude<MerkezKaynagi, 'sirketler_arasi'>, Counted & { companyId: AnySQLiteColumn }>
> = {
  tesvik_belge: tables.incentiveCertificates,
  sgk_calisan: tables.sgkEmployees,
  sgk_degerlendirme: tables.sgkAssessments,
  bordro_hesap: tables.payrollCalculations,
  dd_dosya: tables.ddFiles,
  istisna_kdv: tables.istisnaKdvRuns,
  ihrac_hizmet: tables.ihracServiceExports,
  ihrac_destek: tables.ihracTradeSupports,
  giris_yukumluluk: tables.girisVcObligations,
  arge_merkez: tables.argeIndCenters,
  arge_personel: tables.argePersonnel,
  teknokent: tables.tgbRegistrations,
  destek_proje: tables.destekProjects,
  tkd_dosya: tables.tkdFiles,
  kos_dosya: tables.kosFiles,
  nakit_plani: tables.cashPlans,
  banka_hesap: tables.bankAccounts,
  banka_limit: tables.bankLimits,
  teminat: tables.collaterals,
  cek: tables.cheques,
  mutabakat_dosya: tables.reconciliationFiles,
  mizan: tables.trialBalances,
  defter_ozeti: tables.bookSummaries,
  gelir_gider_plani: tables.incomePlans,
  musteri: tables.customers,
  tasdik: tables.tasdikEvaluations,
};

/**
 * A further condition for sources whose rows can end without a closed status. A source that isn't
 * listed yields undefined, which `and` leaves out.
 */
const LASTING: Readonly<Partial<Record<MerkezKaynagi, (today: string) => SQL | undefined>>> = {
  sgk_calisan: (today) => stillOn(tables.sgkEmployees.exitDate, today),
  arge_personel: (today) => stillOn(tables.argePersonnel.exitDate, today),
  tesvik_belge: GOES_ON.belge,
  arge_merkez: GOES_ON.merkez,
  teknokent: GOES_ON.teknokent,
  destek_proje: GOES_ON.proje,
  tkd_dosya: GOES_ON.tubitak,
  kos_dosya: GOES_ON.kosgeb,
};

const isTaxKey = (key: MerkezKayitAnahtari) => key.startsWith('vergi:');
/**
 * `hasOwn` keeps names that every object inherits from passing as a source.
 */
const isSource = (key: string): key is keyof typeof KAYNAKLAR => Object.hasOwn(KAYNAKLAR, key);

const isReturnKey = (key: MerkezKayitAnahtari) => key.startsWith('beyan:');

/**
 * Throws on a key that has no table of its own, as those with `beyan:` have none; callers must
 * sort these out first. The part after `vergi:` is the stored kind, so `vergi:kdv` counts the
 * calculations of kind `kdv`.
 */
function sourceOf(key: MerkezKayitAnahtari, companyId: string, today: string): [Counted, SQL | undefined] {
  if (isSource(key))
    return [KAYNAKLAR[key], and(eq(KAYNAKLAR[key].companyId, companyId), LASTING[key]?.(today))];
  if (isTaxKey(key))
    return [
      taxCalculations,
      and(eq(taxCalculations.companyId, companyId), eq(taxCalculations.kind, key.slice('vergi:'.length))),
    ];
  if (key !== 'sirketler_arasi') throw new Error(`Bilinmeyen merkez kayıt anahtarı: ${key}`);
  // The company may stand on either side of an entry. With a single `or` an entry that named it on
  // both would still count once.
  return [
    intercompanyEntries,
    or(
      eq(intercompanyEntries.creditorCompanyId, companyId),
      eq(intercompanyEntries.debtorCompanyId, companyId),
    ),
  ];
}

/**
 * Keys that are not listed have no return to look for. The kind `diger` covers several taxes, so
 * income tax needs `otherTax` as well to be told from the rest.
 */
const BEYANNAMELER: Readonly<Partial<Record<MerkezKayitAnahtari, Pick<ReturnName, 'kind' | 'otherTax'>>>> = {
  'vergi:kurumlar': { kind: 'kurumlar' },
  'vergi:gelir': { kind: 'diger', otherTax: otherTaxIn(TAKVIM_VERGI_TURLERI.gelir) },
  'vergi:geciciVergi': { kind: 'gecici' },
  'vergi:kdv': { kind: 'kdv1' },
  'beyan:muhtasar': { kind: 'muhtasar' },
  'beyan:kdv2': { kind: 'kdv2' },
};
/** Nobody lacks a return that is due only on an occasion, or that few record. */
const NEVER_MISSING: readonly DeclarationKind[] = ['kdv2', 'diger'];

/** A book is summed up from its entries, whether a summary was typed or not, and holds its depreciation itself. */
function countBookEntries(db: Db, companyId: string, key: MerkezKayitAnahtari) {
  // Undefined means that the key has nothing to do with the book, unlike a count of zero.
  if (key !== 'defter_ozeti' && key !== 'vergi:amortisman') return undefined;
  const { bookEntries } = tables;
  return db
    .select({ adet: count(), last: max(bookEntries.updatedAt) })
    .from(bookEntries)
    .where(
      and(
        eq(bookEntries.companyId, companyId),
        eq(bookEntries.status, 'aktif'),
        key === 'vergi:amortisman' ? eq(bookEntries.expenseCategory, 'amortisman') : undefined,
        notOfArchivedPeriod(bookEntries.periodId),
      ),
    )
    .get();
}

/** The return of a kind whose last day has passed last, where no later one is recorded either. */
function lastMissing(db: Db, companyId: string, kind: DeclarationKind, today: string): string | null {
  const years = companyYears(db, companyId);
  // The window ends yesterday, as a return due today isn't late yet: on 15 March 2025 it runs from
  // 15 March 2024 to 14 March 2025.
  const from = addMonthsClamped(today, -MONTHS_BETWEEN_RETURNS);
  const { deadlines } = taxDeadlinesBetween(db, from, addDays(today, -1), years);
  const { kindOf, filingOf, comesWithQuarter } = taxRecords(db, deadlines, [companyId]);
  // The window can touch two calendar years, so both are read. A return may cover several periods;
  // its last one decides the order, compared as text.
  const filed = listFiledReturns(db, [from.slice(0, 4), today.slice(0, 4)], [companyId])
    .filter((row) => row.kind === kind)
    .map(({ periodLabel }) => periodsOfReturn(kind, periodLabel))
    .toSorted((a, b) => (a.at(-1) ?? '').localeCompare(b.at(-1) ?? ''));
  // Looks at the latest deadline alone: an earlier gap is not told once the last return is filed.
  const last = deadlines
    .filter((row) => kindOf(row) === kind && !comesWithQuarter(companyId, row))
    .toSorted((a, b) => a.dueDate.localeCompare(b.dueDate))
    .at(-1);
  const asked = last && calendarPeriod(last)?.periodLabel;
  if (!last || !asked || filingOf(companyId, last)) return null;
  // A return recorded for the same or a later period also answers for this one. With none recorded
  // the empty text sorts before any period, and the title is returned.
  return (filed.at(-1)?.at(-1) ?? '') >= asked ? null : last.title;
}
/**
 * A kind that is due once a year needs a window this long to have a deadline in it.
 */
const MONTHS_BETWEEN_RETURNS = 12;

type SentReturn = ReturnName & { sentOn: string | null };

/** The returns that an office has sent for the company. */
const officeReturns = (db: Db, companyId: string): SentReturn[] =>
  listSentCalendarReturns(db, [companyId]).flatMap(({ calendarId, sentOn }) => {
    // A sent return whose calendar row isn't found, or yields no name, is left out of the count.
    const row = getTaxCalendarRow(db, calendarId ?? '');
    const name = row && returnNameOf(row);
    return name ? { ...name, sentOn } : [];
  });

/** Whoever files elsewhere has done his duty, too. */
function countFiledReturns(
  db: Db,
  companyId: string,
  key: MerkezKayitAnahtari,
  sentByOffice: readonly SentReturn[],
) {
  // Undefined, not zero, lets the caller turn to the book entries instead.
  const asked = BEYANNAMELER[key];
  if (!asked) return undefined;
  const { kind, otherTax } = asked;
  const { filedAt, periodLabel, status, note } = declarations;
  const found = db
    .select({ filedAt, periodLabel, note })
    .from(declarations)
    .where(and(eq(declarations.companyId, companyId), eq(declarations.kind, kind), eq(status, 'verildi')))
    .all()
    .filter((row) => !otherTax || otherTaxIn(row.note) === otherTax);
  // Holds every period the company's own records cover, so that a return which the office sent and
  // which is also recorded counts once. With one record for a period and two sent returns, for
  // that period and the next, the count is 1 + 1 = 2.
  const declared = new Set(found.flatMap((row) => periodsOfReturn(kind, row.periodLabel)));
  const sent = sentByOffice.filter(
    (row) => row.kind === kind && row.otherTax === otherTax && !declared.has(row.periodLabel),
  );
  // A return without a day still counts but adds nothing here. If no day is known at all, the end
  // of the last recorded period stands in: for January to March that is the end of March.
  const days = [...found.map((row) => row.filedAt), ...sent.map(({ sentOn }) => sentOn)];
  const lastPeriod =
    found
      .map((row) => row.periodLabel)
      .sort()
      .at(-1) ?? '';
  const lastMonth = monthsOfPeriod(lastPeriod).at(-1);
  const last = days
    .flatMap((day) => day ?? [])
    .sort()
    .at(-1);
  return { adet: found.length + sent.length, last: last ?? (lastMonth ? monthEnd(lastMonth) : null), kind };
}

function countRecords(db: Db, companyId: string, key: MerkezKayitAnahtari, today: string) {
  const [table, ofCompany] = sourceOf(key, companyId, today);
  // An aggregate without grouping gives one row even if nothing matches, with a count of 0 and
  // null as `last`.
  return db
    .select({ adet: count(), last: max(table.updatedAt) })
    .from(table)
    .where(
      and(
        ofCompany,
        notInArray(table.status, KAPALI_DURUMLAR),
        table.periodId && notOfArchivedPeriod(table.periodId),
      ),
    )
    .get();
}

export const countMerkezKayitlari = (
  db: Db,
  companyId: string,
  keys: readonly MerkezKayitAnahtari[],
  today: string,
): KayitOzetleri => {
  // Read once for the company and shared by all keys, not queried again for each.
  const sentByOffice = officeReturns(db, companyId);
  return new Map(
    keys.map((key) => {
      // `sourceOf` would throw on a return key, so this test must come before the count.
      const found = isReturnKey(key) ? undefined : countRecords(db, companyId, key, today);
      const returns = countFiledReturns(db, companyId, key, sentByOffice);
      const filed = returns ?? countBookEntries(db, companyId, key);
      // Days and timestamps are compared as text, which works as long as both begin with year,
      // month and day.
      const last = [found?.last, filed?.last]
        .flatMap((day) => day ?? [])
        .sort()
        .at(-1);
      // Two calculations and three returns make 5. A lacking return is told only if some return
      // was filed and no record of the key's own table exists: with those two calculations
      // `eksikBeyan` stays null, and so it does for a company that has never filed the kind.
      return [
        key,
        {
          adet: (found?.adet ?? 0) + (filed?.adet ?? 0),
          sonTarih: last ? localDateIso(new Date(last)) : null,
          eksikBeyan:
            returns?.adet && !found?.adet && !NEVER_MISSING.includes(returns.kind)
              ? lastMissing(db, companyId, returns.kind, today)
              : null,
        },
      ];
    }),
  );
};
