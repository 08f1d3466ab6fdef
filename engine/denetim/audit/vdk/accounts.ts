/*
 * Weighs balances of the trial balance, and some answers on VAT, premiums and the bank, against
 * assets, sales or one another. Each evaluator takes the context and the row of its rule and
 * returns one outcome; those wrapped in given are handed what their requirement found, the others
 * look up their data themselves. Data that is absent is asked for with need, and data that allows
 * no figure ends in notComputable, so these checks must stay ahead of the arithmetic. Amounts keep
 * their sources along the way, so that an outcome can show what it rests on.
 */
import { finansmanGideri } from '#shared/analiz/tablolar/income/finance-expense.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { monthOf } from '#shared/dates/months.ts';
import { D, Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { isDonation } from '#shared/vergi/kkeg.ts';
import type { VatMonth } from '../input.ts';
import { answered, answerSources, kdvSum, lacking, monthCount, periodKdv } from '../toolkit/answers.ts';
import {
  type Books,
  credit,
  debit,
  reverseBalances,
  sourcesOf,
  sumLines,
  totalAssets,
  under,
  yearlySales,
} from '../toolkit/books.ts';
import { given, requireCurrent, requireIncome, ZERO_ASSETS, ZERO_SALES } from '../toolkit/guards.ts';
import {
  type Evaluators,
  flagOutcome,
  isOutcome,
  limitOf,
  NOT_MET,
  need,
  notComputable,
  ratioOutcome,
  valueOutcome,
} from '../toolkit/outcomes.ts';
import { count, relativeGap, tl } from '../toolkit/values.ts';

/** Of the VAT that is due, the return of who delivers for export leaves a part unpaid: it is deferred. */
function deferredVat(month: VatMonth): Decimal {
  const { hesaplananMinor, indirilecekMinor, devralinanMinor, devredenMinor, odenecekMinor } = month;
  // A month that carries VAT forward has nothing due, so nothing can be deferred; without the
  // computed, deducted or carried-in amount the part left unpaid can't be told. Both cases add
  // zero to the caller's sum instead of stopping it.
  if (hesaplananMinor === null || indirilecekMinor === null || devralinanMinor === null || devredenMinor)
    return ZERO;
  // With 100 computed, 60 deducted and 10 payable, 30 is left unpaid and counts as deferred. Had
  // exactly 30 been carried in, it would be taken for a deduction left out, and the result is 0. A
  // payable amount not given counts as zero here; the caller looks for such months itself.
  const unpaid = hesaplananMinor - indirilecekMinor - (odenecekMinor ?? 0);
  // A return's deductions hold what was carried into it; who types them may leave it out.
  return fromMinor(unpaid === devralinanMinor ? 0 : Math.max(0, unpaid));
}

/**
 * Both loan rules below read this one sum, so a prefix added here changes the two together.
 */
const loansOf = (books: Books) => credit(books, '300', '303', '400');

/**
 * The variable is the key under which the row's text finds the worded balance, so it has to match
 * the placeholder used there.
 */
const shareOfAssets = (variable: string, ...prefixes: string[]) =>
  given(requireCurrent, (books, ctx, row) => {
    const balance = debit(books, ...prefixes);
    return ratioOutcome(ctx, row, balance, totalAssets(books), { [variable]: tl(balance) }, ZERO_ASSETS);
  });

export const ACCOUNT_EVALUATORS: Evaluators = {
  HA_PESIN_GIDER: shareOfAssets('pesin', '180', '280'),
  HA_AVANS: shareOfAssets('avans', '195', '196'),

  HA_KASA_SATIS: given(requireIncome, (books, ctx, row) => {
    const cash = debit(books, '100');
    return ratioOutcome(ctx, row, cash, yearlySales(books, ctx.input.period), { kasa: tl(cash) }, ZERO_SALES);
  }),

  HA_KASA_TERS: given(requireCurrent, (books, _ctx, row) => {
    const { value, sources } = reverseBalances(books, '100');
    const found = value.gt(0);
    return flagOutcome(row, found, sources, found ? tl(value) : 'Ters bakiye yok', {
      ters: found ? tl(value) : 'yok',
    });
  }),

  HA_NAKIT_KREDI: given(requireCurrent, (books, ctx, row) => {
    // The smaller of the two is what the company holds in cash while owing it as loans. Cash of
    // 500 beside loans of 300 gives 300, which is 0.3 of assets of 1,000. The floor of zero keeps
    // a negative balance on either side from yielding a negative share.
    const [cash, loans] = [debit(books, '100', '102'), loansOf(books)];
    const both = {
      value: Decimal.max(Decimal.min(cash.value, loans.value), 0),
      sources: sourcesOf(cash, loans),
    };
    return ratioOutcome(
      ctx,
      row,
      both,
      totalAssets(books),
      { nakit: tl(cash), kredi: tl(loans) },
      ZERO_ASSETS,
    );
  }),

  HA_KREDI_FAIZ_YOK: given(requireIncome, (books, _ctx, row) => {
    const [loans, expense] = [loansOf(books), finansmanGideri(books.lines)];
    // Zero counts as no expense, and so does a negative sum; without loans the rule is not met
    // whatever the expense is.
    const holds = loans.value.gt(0) && expense.value.lte(0);
    return flagOutcome(
      row,
      holds,
      sourcesOf(loans, expense),
      holds ? 'Kredi var, faiz gideri yok' : NOT_MET,
      { kredi: tl(loans), gider: tl(expense) },
    );
  }),

  HA_DEVREDEN_SURE(ctx, row) {
    const { answers, period } = ctx.input;
    // What was filed since tells nothing of the audited period.
    const months = (answers.kdv ?? []).filter(({ month }) => month <= monthOf(period.endDate));
    // Takes the last entry for the latest month, so the answers have to come in order of month;
    // the filter keeps the order it finds.
    const last = months.at(-1);
    if (!last) return need('kdv_beyan');
    // An amount not given is not the same as zero: null stops the rule, while a last month with
    // zero carried forward goes on and leaves an empty run.
    if (last.devredenMinor === null)
      return notComputable('Son ayın devreden KDV tutarı girilmemiş.', 'kdv_beyan');
    // The run starts after the last entry that carried nothing forward. Carries of 5, 0, 3, 4 have
    // that entry at index 1, so the run is the last two. Where no entry is without a carry,
    // findLastIndex gives -1 and the run is the whole list. A null in the middle breaks the run
    // just as zero does.
    const run = months.slice(months.findLastIndex(({ devredenMinor }) => !devredenMinor) + 1);
    return valueOutcome(
      ctx,
      row,
      { value: D(monthCount(run)), sources: answerSources(ctx, 'kdv_beyan') },
      { girilen: count(monthCount(months)) },
    );
  },

  HA_SEMBOLIK_KDV: given(periodKdv, (all, ctx, row) => {
    // Who gets VAT back pays none for that month, however much was computed.
    const vat = { ...all, months: all.months.filter(({ iadeMinor }) => !iadeMinor) };
    if (!vat.months.length)
      return notComputable(
        'Girilen ayların hepsinde iadesi gereken KDV var; iade alınan ayda ödenecek KDV çıkmadığı için oran hesaplanmadı.',
      );
    const [payable, computed] = [kdvSum(vat, 'odenecekMinor'), kdvSum(vat, 'hesaplananMinor')];
    // Deferred VAT was due though not paid, so it is added to the payable side. With 100 computed,
    // 10 payable and 30 deferred the ratio is 0.4; without this it would be 0.1 and the exporter's
    // return would look like a token payment.
    const deferred = sumOf(vat.months, deferredVat);
    const paid = { ...payable, value: payable.value.plus(deferred) };
    const months = lacking(paid, computed);
    if (months)
      return notComputable(`Bazı aylarda ödenecek veya hesaplanan KDV girilmemiş (${months}).`, 'kdv_beyan');
    return ratioOutcome(
      ctx,
      row,
      paid,
      computed,
      {
        odenen: tl(paid) + (deferred.isZero() ? '' : ` (tecil edilen ${tl(deferred)} dahil)`),
        hesaplanan: tl(computed),
      },
      'Hesaplanan KDV sıfır olduğu için oran hesaplanamadı.',
    );
  }),

  HA_ZARAR_5YIL(ctx, row) {
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    // The row has two limits: the first is the number of loss years, the second, at index 1, the
    // width of the window in years.
    const window = limitOf(ctx, row, 1);
    if (isOutcome(window)) return window;
    const { period, history } = ctx.input;
    // A window of 5 in a period of 2024 takes in 2020, four years back, but not 2019. The audited
    // year itself counts if the history holds it, later years don't, and a year without a known
    // result is dropped instead of being taken for one without loss.
    const years = history.flatMap(({ year, label, netResult }) =>
      netResult && year <= period.year && window.value.gt(period.year - year)
        ? { year, label, netResult }
        : [],
    );
    if (!years.length) return need('gecmis_yillar');
    // The sources name each year that was looked at, not just those with a loss, so a count of
    // zero still shows what it rests on.
    const losses = years.filter(({ netResult }) => netResult.lt(0)).map(({ year }) => year);
    const sources = years.map(({ year, label, netResult }) =>
      src('hesap', `yil-${year}`, `${label} dönem sonucu`, { amount: netResult }),
    );
    return valueOutcome(
      ctx,
      row,
      { value: D(losses.length), sources },
      { pencere: window.esik, yil: count(years.length), yillar: losses.join(', ') || 'zarar yılı yok' },
    );
  },

  HA_361_KKEG(ctx, row) {
    const paid = answered(ctx, 'sgk', ctx.input.answers.sgk?.premiumPaidMinor);
    if (!paid) return need('sgk');
    if (!ctx.cur) return need('mizan');
    const debt = credit(ctx.cur, '361');
    // The debt at the period's end is set against an average month: 1,200 paid over 12 months
    // makes 100, so a debt of 300 gives a ratio of 3.
    const monthly = { ...paid, value: toMoney(paid.value.div(ctx.input.period.interimMonths)) };
    return ratioOutcome(
      ctx,
      row,
      debt,
      monthly,
      { bakiye: tl(debt), aylik: tl(monthly) },
      'Ödenen prim sıfır olduğu için oran hesaplanamadı.',
    );
  },

  HA_BAGIS_KKEG: given(requireCurrent, (books, { input: { beyanname } }, row) => {
    const donations = under(books, '6', '7').filter(({ accountName }) => isDonation(accountName));
    const open = donations.filter((line) => debitNetOf(line).gt(0));
    // Class 7 is emptied at the year's end; its turnover still tells what was given.
    const emptied = donations.filter(
      (line) => line.accountCode.startsWith('7') && debitNetOf(line).isZero() && line.debitTotal?.gt(0),
    );
    // Once class 7 is emptied, the same donation stands on 63 as well, so those lines are left
    // out: 500 turned over on a 770 account and carried to 632 counts as 500, not 1,000. With
    // nothing emptied, the lines on 63 are kept.
    const lines = [
      ...emptied,
      ...open.filter(({ accountCode }) => !emptied.length || !/^63/.test(accountCode)),
    ];
    // An emptied line nets to zero, so its debit turnover is taken in place of its balance.
    const givenOn = (line: ParsedMizanLine) =>
      emptied.includes(line) ? (line.debitTotal ?? ZERO) : debitNetOf(line);
    // That no donation is found means something only while the income accounts are open; without
    // an income statement it is asked for instead of reporting that there is none.
    if (!lines.length)
      return books.income
        ? flagOutcome(row, false, [], 'Bağış hesabı yok', { bagis: 'yok', kkegDurum: 'kontrol gerekmiyor' })
        : need('gelir_tablosu');
    if (!beyanname) return need('kv_beyanname');
    const { value, sources } = sumLines(lines, givenOn);
    // A single item whose name tells of a donation is enough; the amount is shown but not compared
    // with the item's.
    const listed = beyanname.kkegKalemleri.some(({ ad }) => isDonation(ad));
    return flagOutcome(row, !listed, sources, tl(value), {
      bagis: tl(value),
      kkegDurum: listed ? 'bağış kalemi var' : 'bağış veya yardım kalemi bulunamadı',
    });
  }),

  HA_BANKA_FIILI: given(requireCurrent, (books, ctx, row) => {
    const actual = ctx.input.bankBalance;
    if (!actual) return need('banka_bakiye');
    const booked = debit(books, '102');
    const vars = {
      kayitli: tl(booked),
      fiili: tl(actual.total),
      tarih: `${formatDateTR(actual.date)}, ${actual.accountCount} hesap`,
    };
    // The gap is relative to the actual balance: 120 booked against 100 at the bank is 0.2. Where
    // the bank holds nothing but the books do, relativeGap gives 1 instead of dividing by zero.
    return valueOutcome(
      ctx,
      row,
      { value: relativeGap(booked.value, actual.total), sources: sourcesOf(booked, actual) },
      vars,
    );
  }),
};
