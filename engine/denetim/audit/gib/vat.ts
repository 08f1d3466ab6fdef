import type { AuditScenario } from '#shared/denetim/audit/catalogue/scenario.ts';
import { D, toMoney } from '#shared/money/decimal.ts';
import {
  ageInMonths,
  answered,
  answerSources,
  kdvSum,
  lacking,
  monthCount,
  type PeriodVat,
  periodKdv,
  type VatField,
  wholePeriodSum,
} from '../toolkit/answers.ts';
import {
  type Books,
  debit,
  grossFixedAssets,
  movement,
  netSales,
  sourcesOf,
  stocks,
} from '../toolkit/books.ts';
import { given, requireIncome } from '../toolkit/guards.ts';
import {
  type Evaluator,
  type Evaluators,
  flagOutcome,
  graded,
  isOutcome,
  limitOf,
  need,
  notComputable,
  ratioOutcome,
  result,
  valueOutcome,
} from '../toolkit/outcomes.ts';
import { count, relativeGap, tl } from '../toolkit/values.ts';
import { shareOf, suppliers } from './suppliers.ts';

const NO_COMPUTED_VAT = 'Hesaplanan KDV sıfır olduğu için oran hesaplanamadı.';

const ledgerVsDeclaration = (account: string, field: 'debitTotal' | 'creditTotal', declaredField: VatField) =>
  given(periodKdv, (vat, ctx, row) => {
    if (!ctx.cur) return need('mizan');
    const booked = movement(ctx.cur, account, field);
    if (!booked) return need('hareket_toplamlari');
    const declared = wholePeriodSum(vat, declaredField);
    if (lacking(declared))
      return notComputable(`Bazı aylarda KDV tutarı girilmemiş (${lacking(declared)}).`, 'kdv_beyan');
    return valueOutcome(
      ctx,
      row,
      { value: relativeGap(booked.value, declared.value), sources: sourcesOf(booked, declared) },
      { defter: tl(booked), beyan: tl(declared) },
    );
  });

const carriedInBooks: Evaluator = (ctx, row) => {
  const computed = ctx.cur && movement(ctx.cur, '391', 'creditTotal');
  if (!ctx.cur || !computed) return need('kdv_beyan');
  const carried = debit(ctx.cur, '190');
  const note = 'Aylık ortalama, 391 alacak toplamının dönem ay sayısına bölünmesiyle bulundu.';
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

const noRefund = (row: AuditScenario, { sources }: PeriodVat, vars: Record<string, string>) =>
  flagOutcome(row, false, sources, 'İade talebi yok', { iade: 'yok', ...vars });

/** The VAT regime and its refunds. */
export const VAT_EVALUATORS: Evaluators = {
  KDV_391_BEYAN: ledgerVsDeclaration('391', 'creditTotal', 'hesaplananMinor'),
  KDV_191_BEYAN: ledgerVsDeclaration('191', 'debitTotal', 'indirilecekMinor'),

  KDV_DEVREDEN_TUTAR(ctx, row) {
    const vat = periodKdv(ctx);
    if (isOutcome(vat)) return carriedInBooks(ctx, row);
    const carried = answered(ctx, 'kdv_beyan', vat.months.at(-1)?.devredenMinor);
    if (!carried) return notComputable('Son ayın devreden KDV tutarı girilmemiş.', 'kdv_beyan');
    const computed = kdvSum(vat, 'hesaplananMinor');
    if (!computed.months) return notComputable('Hesaplanan KDV girilmemiş.', 'kdv_beyan');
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
    const [base, sales] = [wholePeriodSum(vat, 'matrahMinor'), netSales(books)];
    if (lacking(base))
      return notComputable(`Bazı aylarda KDV matrahı girilmemiş (${lacking(base)}).`, 'kdv_beyan');
    if (sales.value.lte(0)) return notComputable('Net satışlar sıfır olduğu için karşılaştırma yapılamadı.');
    return valueOutcome(
      ctx,
      row,
      { value: relativeGap(base.value, sales.value), sources: sourcesOf(base, sales) },
      { matrah: tl(base), satis: tl(sales) },
    );
  }),

  KDV_KDV2: given(periodKdv, ({ months, sources }, ctx, row) => {
    if (months.every(({ tevkifatliAlimMinor }) => tevkifatliAlimMinor === null))
      return notComputable('Tevkifatlı alım bilgisi hiçbir ay için girilmemiş.', 'kdv_beyan');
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
    const [deducted, computed] = [kdvSum(vat, 'indirilecekMinor'), kdvSum(vat, 'hesaplananMinor')];
    if (lacking(deducted, computed))
      return notComputable('Bazı aylarda indirilecek veya hesaplanan KDV girilmemiş.', 'kdv_beyan');
    return ratioOutcome(
      ctx,
      row,
      deducted,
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
    if (refund.value.lte(0)) return noRefund(row, vat, { riskli: '—' });
    const base = suppliers(ctx);
    const risky = isOutcome(base) ? base : shareOf(base, 'negativeFinding');
    if (isOutcome(risky)) return risky;
    const found = risky.adet > 0;
    return flagOutcome(row, found, sourcesOf(vat, risky), found ? tl(risky) : 'Riskli alış yok', {
      iade: tl(refund),
      riskli: found ? `${tl(risky)} (${risky.adet} tedarikçi)` : 'yok',
    });
  }),

  IADE_YENI_SIRKET: given(periodKdv, (vat, ctx, row) => {
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const refund = totalRefund(vat);
    if (refund.value.lte(0)) return noRefund(row, vat, { yas: '—', esik: limit.esik });
    const founded = ctx.input.answers.profil?.foundedOn;
    if (!founded) return need('profil');
    const value = ageInMonths(founded, ctx.input.period.endDate);
    if (!value) return notComputable('Kuruluş tarihi okunamadı.', 'profil');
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
    const invested = (books: Books) => stocks(books).value.plus(grossFixedAssets(books).value);
    const added = invested(cur).minus(invested(prev));
    return flagOutcome(row, added.lte(0), vat.sources, tl(added), { iade: tl(refund), degisim: tl(added) });
  }),
};
