/*
 * Compares the declared VAT with the books and grades carried VAT, deductions and refunds. Figures
 * from the returns come as period sums from the answers toolkit, and those from the trial balance
 * through the books toolkit. Before a difference is raised, the code looks for harmless
 * explanations, such as VAT carried over from an earlier month or sub-accounts left out of the
 * printout, and answers not computable when one may apply. The refund evaluators share an early
 * exit for periods without a refund, so they ask for further data only when there is one.
 */
import { monthOf } from '#shared/dates/months.ts';
import type { AuditScenario } from '#shared/denetim/audit/catalogue/scenario.ts';
import { D, type Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { CARRIED_VAT_ACCOUNTS, vatCarriedBy } from '#shared/vergi/kdv/carried.ts';
import {
  ageInMonths,
  answered,
  answerSources,
  kdvSum,
  lacking,
  monthCount,
  type PeriodVat,
  periodKdv,
  turnoverKdv,
  wholePeriodSum,
} from '../toolkit/answers.ts';
import {
  type Books,
  debit,
  grossFixedAssets,
  hasNoVat,
  leavesOutSettled,
  netSales,
  printedMovement,
  sourcesOf,
  stocks,
  toldMovement,
  under,
} from '../toolkit/books.ts';
import { given, lacksMovement, leftOutOfPrint, requireIncome } from '../toolkit/guards.ts';
import {
  type AuditEvalContext,
  type Evaluator,
  type Evaluators,
  flagOutcome,
  graded,
  isOutcome,
  isRaised,
  limitOf,
  need,
  notComputable,
  ratioOutcome,
  result,
  valueOutcome,
} from '../toolkit/outcomes.ts';
import { collectedVat, declarableVat } from '../toolkit/reckoned-vat.ts';
import { domesticSales, isWholeVatBooked } from '../toolkit/untaxed-sales.ts';
import { count, relativeGap, tl } from '../toolkit/values.ts';
import { shareOf, suppliers } from './suppliers.ts';

const NO_COMPUTED_VAT = 'Hesaplanan KDV sıfır olduğu için oran hesaplanamadı.';

/**
 * The value is the amount used for comparison. For deductions, withCarry keeps the total before
 * carried VAT was taken off, and unknownCarry lists the months whose carry could not be found, as
 * an empty string when there are none.
 */
type Declared = ReturnType<typeof wholePeriodSum> & { unknownCarry?: string; withCarry?: Decimal };

/** The months' own deductions: a return names them with what the month before carried on. */
function ownDeductions(ctx: AuditEvalContext, vat: PeriodVat, sum = wholePeriodSum): Declared {
  const declared = sum(vat, 'indirilecekMinor');
  const unknown = [];
  let own = declared.value;
  for (const { covers, devralinanMinor } of vat.months) {
    // A carry of zero is a Decimal object and therefore truthy, so it counts as known. With 300
    // declared and carries of 40 and 60, 200 is left; if the second is unknown, 260 is left and
    // that month is named.
    const carried = devralinanMinor === null ? openingCarry(ctx, covers) : fromMinor(devralinanMinor);
    if (carried) own = own.minus(carried);
    else unknown.push(covers[0]);
  }
  return { ...declared, value: own, withCarry: declared.value, unknownCarry: unknown.join(', ') };
}

/** What account 190 tells of the VAT that was carried into the period; the opening balance is that of its year. */
function openingCarry({ cur, opening, input }: AuditEvalContext, [first]: readonly string[]) {
  // The books can tell the opening carry only for the month in which the period starts; for a
  // later month the answer is null, meaning unknown.
  if (first !== monthOf(input.period.startDate)) return null;
  // An opening balance belongs to the start of the year, so it is used only when the period starts
  // there too.
  if (opening && input.period.opensYear) return vatCarriedBy(opening.lines);
  // With no line for account 190 in the trial balance, nothing was carried in. If there is one,
  // its opening part is not worked out here and the carry stays unknown.
  return cur && !under(cur, '190').length ? ZERO : null;
}

/**
 * Builds the evaluator that sets one account's movement against the declared VAT. The caller
 * chooses the account, the side of it to read, and how the declared amount is formed.
 */
const ledgerVsDeclaration = (
  account: string,
  field: 'debitTotal' | 'creditTotal',
  declaredOf: (ctx: AuditEvalContext, vat: PeriodVat) => Declared,
) =>
  given(turnoverKdv, (vat, ctx, row) => {
    if (!ctx.cur) return need('mizan');
    const declared = declaredOf(ctx, vat);
    // Whether the account has no VAT is asked only when no month is lacking, since an incomplete
    // sum says nothing about that. If it has none, the printed movement stands in for the told
    // one.
    const hasNone = !lacking(declared) && hasNoVat(ctx.cur, account, declared.value);
    const printed = printedMovement(ctx.cur, account, field);
    const booked = hasNone ? printed : toldMovement(ctx.cur, account, field);
    if (!booked || !printed) return lacksMovement(ctx.cur, account);
    if (lacking(declared))
      return notComputable(`Bazı aylarda KDV tutarı girilmemiş (${lacking(declared)}).`, 'kdv_beyan');
    // Only a carry could explain that more was declared than booked.
    if (declared.unknownCarry && declared.value.gt(booked.value))
      return notComputable(
        `${declared.unknownCarry} ayına önceki aydan devreden KDV bilinmediği için ${account} hesabıyla karşılaştırılamadı; önceki ayın KDV beyannamesini kaydedin.`,
        'kdv_beyan',
      );
    // Several readings of both sides are paired and the one with the smallest gap is graded, so a
    // difference that one of them explains is not raised. With 200 booked, 150 of own deductions
    // and 200 including the carry, the third pair gives a gap of zero. Where no carry was taken
    // off, that pair merely repeats the first.
    const [nearest] = [
      [booked, declared] as const,
      // Last year's trial balance may have been printed before its last VAT was netted.
      [printed, declared] as const,
      // What was carried on may have been moved to 191.
      [booked, { ...declared, value: declared.withCarry ?? declared.value }] as const,
      ...(account === '391' ? declarableVat(ctx.cur) : []).map((ofBooks) => [ofBooks, declared] as const),
    ]
      .map(([ofBooks, ofReturns]) => ({
        ofBooks,
        ofReturns,
        value: relativeGap(ofBooks.value, ofReturns.value),
      }))
      .sort((a, b) => a.value.comparedTo(b.value));
    if (!nearest) return need('mizan');
    const { ofBooks, ofReturns, value } = nearest;
    // The text shows the pair that was chosen, while the sources are those of the booked and
    // declared amounts whichever pair won.
    const outcome = valueOutcome(
      ctx,
      row,
      { value, sources: sourcesOf(booked, declared) },
      { defter: tl(ofBooks), beyan: tl(ofReturns) },
    );
    // Of several rates one may be settled, and left out with its sub-account.
    const mayLackSome =
      leavesOutSettled(ctx.cur) && under(ctx.cur, account).some(({ accountCode }) => accountCode !== account);
    // A raised outcome is withdrawn only if the returns exceed the books, because a sub-account
    // left out of the printout could fill that gap. If the books are already higher, adding it
    // would only widen the difference, so the outcome stands.
    return isRaised(outcome) && mayLackSome && ofReturns.value.gt(ofBooks.value)
      ? leftOutOfPrint(account)
      : outcome;
  });

/**
 * Stands in for the declared figures when there are no returns, with the trial balance as its
 * source. If that cannot help either, it asks for the returns and not for the trial balance.
 */
const carriedInBooks: Evaluator = (ctx, row) => {
  const computed = ctx.cur && collectedVat(ctx.cur);
  if (!ctx.cur || !computed) return need('kdv_beyan');
  // The account lookup supplies the sources, and its amount is replaced by the carried VAT worked
  // out from the trial balance lines.
  const carried = { ...debit(ctx.cur, ...CARRIED_VAT_ACCOUNTS), value: vatCarriedBy(ctx.cur.lines) };
  const note = 'Aylık ortalama, 391 alacak toplamının dönem ay sayısına bölünmesiyle bulundu.';
  // The monthly average spreads the collected VAT over the months of the period: 120,000 over 6
  // months gives 20,000. It is marked as estimated because the monthly amounts themselves are not
  // known.
  const monthly = {
    ...computed,
    value: toMoney(computed.value.div(ctx.input.period.interimMonths)),
    estimated: true,
    note,
  };
  return ratioOutcome(
    ctx,
    row,
    carried,
    monthly,
    { devreden: tl(carried), aylik: tl(monthly), kaynak: 'mizan: 190 bakiyesi ve 391 hareket toplamı' },
    NO_COMPUTED_VAT,
  );
};

const totalRefund = (vat: PeriodVat) => kdvSum(vat, 'iadeMinor');

/**
 * The caller's values are spread last and fill the fields that its own text needs, such as a dash
 * for an age that was not looked up.
 */
const noRefund = (row: AuditScenario, { sources }: PeriodVat, vars: Record<string, string>) =>
  flagOutcome(row, false, sources, 'İade talebi yok', { iade: 'yok', ...vars });

/** The VAT regime and its refunds. */
export const VAT_EVALUATORS: Evaluators = {
  KDV_391_BEYAN: ledgerVsDeclaration('391', 'creditTotal', (_, vat) =>
    wholePeriodSum(vat, 'hesaplananMinor'),
  ),
  KDV_191_BEYAN: ledgerVsDeclaration('191', 'debitTotal', ownDeductions),

  KDV_DEVREDEN_TUTAR(ctx, row) {
    const vat = periodKdv(ctx);
    // Missing returns do not end this scenario; the books take over.
    if (isOutcome(vat)) return carriedInBooks(ctx, row);
    // The carried amount is a running balance, so only the last month's counts and the months are
    // not added up. This relies on the list being in date order.
    const carried = answered(ctx, 'kdv_beyan', vat.months.at(-1)?.devredenMinor);
    if (!carried) return notComputable('Son ayın devreden KDV tutarı girilmemiş.', 'kdv_beyan');
    const computed = kdvSum(vat, 'hesaplananMinor');
    // Also keeps the division below from having zero months as its divisor.
    if (!computed.months) return notComputable('Hesaplanan KDV girilmemiş.', 'kdv_beyan');
    // The divisor is the number of months that the sum reports and not the length of the period,
    // so the average is not thinned out by months without a figure.
    const monthly = { value: toMoney(computed.value.div(computed.months)), sources: [] };
    const vars = {
      devreden: tl(carried),
      aylik: tl(monthly),
      kaynak: `${monthCount(vat.months)} aylık beyan özeti`,
    };
    return ratioOutcome(
      ctx,
      row,
      carried,
      monthly,
      vars,
      'Aylık hesaplanan KDV sıfır olduğu için oran hesaplanamadı.',
    );
  },

  KDV_MATRAH_HASILAT: given(periodKdv, (vat, ctx, row) => {
    const books = requireIncome(ctx);
    if (isOutcome(books)) return books;
    const base = wholePeriodSum(vat, 'matrahMinor');
    if (lacking(base))
      return notComputable(`Bazı aylarda KDV matrahı girilmemiş (${lacking(base)}).`, 'kdv_beyan');
    if (netSales(books).value.lte(0))
      return notComputable('Net satışlar sıfır olduğu için karşılaştırma yapılamadı.');
    // Exports, returns and grants are taken apart from the domestic sales. Their amounts are used
    // only for the notes on what the comparison leaves out.
    const { exported, returned, granted, ...sales } = domesticSales(books);
    if (sales.value.lte(0)) return notComputable('Yurt içi satış olmadığı için karşılaştırma yapılamadı.');
    // Each entry is either a phrase or false, and the filter removes the false ones, so the text
    // mentions only the parts that are not zero.
    const notes = [
      !exported.value.isZero() && 'yurt dışı satışlar hariç',
      !granted.value.isZero() && 'destek ve transit ticaret hariç',
      !returned.value.isZero() && 'satış iadeleri düşülmeden',
    ].filter(Boolean);
    const outcome = valueOutcome(
      ctx,
      row,
      {
        value: relativeGap(base.value, sales.value),
        sources: sourcesOf(base, sales),
      },
      { matrah: tl(base), satis: tl(sales) + (notes.length ? ` (${notes.join(', ')})` : '') },
    );
    // If the computed VAT agrees with account 391, a gap in the tax base can come from untaxed
    // sales or from sales booked elsewhere. The trial balance cannot tell these apart, so a raised
    // outcome is replaced.
    return isRaised(outcome) && isWholeVatBooked(vat, books)
      ? notComputable(
          'Hesaplanan KDV 391 hesabıyla aynı; matrah farkı KDV’siz satışlardan ya da satış hesapları dışına yazılan satışlardan (sabit kıymet gibi) gelir, mizandan ayrılamadı.',
        )
      : outcome;
  }),

  KDV_KDV2: given(periodKdv, ({ months, sources }, ctx, row) => {
    // Null in every month means that the question was not answered. A single zero is an answer and
    // lets the evaluation go on.
    if (months.every(({ tevkifatliAlimMinor }) => tevkifatliAlimMinor === null))
      return notComputable('Tevkifatlı alım bilgisi hiçbir ay için girilmemiş.', 'kdv_beyan');
    // The truthiness test drops both null and zero, leaving the months with purchases under
    // withholding; those among them without a second return are what gets counted.
    const withheld = months.filter(({ tevkifatliAlimMinor }) => tevkifatliAlimMinor);
    const unfiled = withheld.filter(({ kdv2 }) => !kdv2).map(({ month }) => month);
    return valueOutcome(
      ctx,
      row,
      { value: D(unfiled.length), sources },
      { tevkifatli: count(withheld.length), aylar: unfiled.join(', ') || 'eksik ay yok' },
    );
  }),

  KDV_INDIRIM_ORANI: given(periodKdv, (vat, ctx, row) => {
    // Passes kdvSum in place of the default sum, so that both sides of the ratio are added up in
    // the same way.
    const [deducted, computed] = [ownDeductions(ctx, vat, kdvSum), kdvSum(vat, 'hesaplananMinor')];
    if (lacking(deducted, computed))
      return notComputable('Bazı aylarda indirilecek veya hesaplanan KDV girilmemiş.', 'kdv_beyan');
    const note = `${deducted.unknownCarry} ayına önceki aydan devreden KDV bilinmediği için düşülemedi.`;
    // An unknown carry stays inside the deductions and makes them look larger. Here that marks the
    // result as estimated with a note, whereas the comparison with the ledger may stop because of
    // it.
    return ratioOutcome(
      ctx,
      row,
      deducted.unknownCarry ? { ...deducted, estimated: true, note } : deducted,
      computed,
      { indirilecek: tl(deducted), hesaplanan: tl(computed) },
      NO_COMPUTED_VAT,
    );
  }),

  IADE_HACIM: given(periodKdv, (vat, ctx, row) => {
    const [refund, computed] = [totalRefund(vat), kdvSum(vat, 'hesaplananMinor')];
    if (lacking(computed)) return notComputable('Bazı aylarda hesaplanan KDV girilmemiş.', 'kdv_beyan');
    return ratioOutcome(
      ctx,
      row,
      refund,
      computed,
      { iade: tl(refund), hesaplanan: tl(computed) },
      NO_COMPUTED_VAT,
    );
  }),

  IADE_SUREKLI: given(periodKdv, ({ months, sources }, ctx, row) =>
    valueOutcome(
      ctx,
      row,
      { value: D(monthCount(months.filter(({ iadeMinor }) => iadeMinor))), sources },
      { girilen: count(monthCount(months)) },
    ),
  ),

  IADE_RISKLI_TEDARIKCI: given(periodKdv, (vat, ctx, row) => {
    const refund = totalRefund(vat);
    // Without a refund the supplier list plays no part, so the evaluation ends before asking for
    // it.
    if (refund.value.lte(0)) return noRefund(row, vat, { riskli: '—' });
    const base = suppliers(ctx);
    // A missing list and an unmarked one both arrive as outcomes and leave through the same exit
    // on the next line.
    const risky = isOutcome(base) ? base : shareOf(base, 'negativeFinding');
    if (isOutcome(risky)) return risky;
    const found = risky.adet > 0;
    return flagOutcome(row, found, sourcesOf(vat, risky), found ? tl(risky) : 'Riskli alış yok', {
      iade: tl(refund),
      riskli: found ? `${tl(risky)} (${risky.adet} tedarikçi)` : 'yok',
    });
  }),

  IADE_YENI_SIRKET: given(periodKdv, (vat, ctx, row) => {
    // Read ahead of the refund because the text for a period without one shows the limit as well.
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const refund = totalRefund(vat);
    if (refund.value.lte(0)) return noRefund(row, vat, { yas: '—', esik: limit.esik });
    const founded = ctx.input.answers.profil?.foundedOn;
    if (!founded) return need('profil');
    const value = ageInMonths(founded, ctx.input.period.endDate);
    if (!value) return notComputable('Kuruluş tarihi okunamadı.', 'profil');
    // The first condition is fixed to false, so a young company with a refund gets the lower
    // raised grade at most. A company whose age equals the limit is not raised.
    return result(
      row,
      graded(false, value.lt(limit.value)),
      { value, sources: answerSources(ctx, 'profil', 'kdv_beyan') },
      { yas: count(value), iade: tl(refund), esik: limit.esik },
    );
  }),

  IADE_YATIRIM_YOK: given(periodKdv, (vat, { cur, prev }, row) => {
    const refund = totalRefund(vat);
    if (refund.value.lte(0)) return noRefund(row, vat, { degisim: '—' });
    if (!cur) return need('mizan');
    if (!prev) return need('onceki_mizan');
    // Stocks and gross fixed assets are added together, so a fall in one can be offset by a rise
    // in the other.
    const invested = (books: Books) => stocks(books).value.plus(grossFixedAssets(books).value);
    const added = invested(cur).minus(invested(prev));
    // No change counts as no investment. Going from 500 to 450 adds -50 and raises the flag, as
    // does staying at 500; 510 does not.
    return flagOutcome(row, added.lte(0), vat.sources, tl(added), { iade: tl(refund), degisim: tl(added) });
  }),
};
