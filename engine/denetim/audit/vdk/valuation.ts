/*
 * Checks how assets are valued in the books: depreciation, stock levels, provisions and exchange
 * differences. Each evaluator reads its balances from the trial balance, ends early with an
 * explanation when a needed base is missing, and otherwise hands a ratio, a change or a yes-or-no
 * finding to the outcome helpers. The evaluators share no state and can run in any order.
 */
import { DEPRECIATION_OBSTACLE } from '#shared/analiz/snapshot/extended-snapshot.ts';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { KKEG_LIST_TOLERANCE } from '#shared/denetim/audit/method.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { periodDepreciation } from '../../../analiz/cash-flow/depreciation.ts';
import { answerSources } from '../toolkit/answers.ts';
import { credit, debit, grossFixedAssets, sourcesOf, stocks } from '../toolkit/books.ts';
import { given, requireCurrent, requireIncome, requireReturn, requireTwoPeriods } from '../toolkit/guards.ts';
import {
  type Evaluators,
  flagOutcome,
  isOutcome,
  NOT_MET,
  need,
  notComputable,
  ratioOutcome,
  valueOutcome,
} from '../toolkit/outcomes.ts';
import { change, growth, pct, ratioOf, tl } from '../toolkit/values.ts';

export const VALUATION_EVALUATORS: Evaluators = {
  HD_AMORTISMAN: given(requireCurrent, (books, ctx, row) => {
    const { foundedOn, cashlessMoves } = ctx.input;
    // A company that began within the year had nothing before.
    const opening = ctx.opening?.lines ?? (foundedOn ? [] : null);
    // The empty list of a newly founded company is truthy and passes; only a missing opening
    // without a founding day stops here.
    if (!opening) return need('onceki_mizan');
    const depreciation = periodDepreciation(books.lines, opening, cashlessMoves);
    if (!depreciation) return notComputable(`Dönem amortismanı bulunamadı: ${DEPRECIATION_OBSTACLE}.`);
    const assets = grossFixedAssets(books);
    return ratioOutcome(
      ctx,
      row,
      depreciation,
      assets,
      { amortisman: tl(depreciation), mdv: tl(assets) },
      'Brüt duran varlık bulunmadığı için oran hesaplanamadı.',
    );
  }),

  HD_STOK_SATIS: given(
    requireTwoPeriods(
      'Önceki dönemin gelir tablosu hesapları kapalı olduğu için oran değişimi hesaplanamadı.',
    ),
    ({ now, before }, ctx, row) => {
      // Both periods' sales are divisors below, so either one at or under zero rules out the
      // comparison.
      if (now.income.netSales.lte(0) || before.income.netSales.lte(0))
        return notComputable('Net satışlardan biri sıfır olduğu için oran hesaplanamadı.');
      const [current, earlier] = [stocks(now), stocks(before)];
      const [cari, onceki] = [
        ratioOf(current.value, now.income.netSales),
        ratioOf(earlier.value, before.income.netSales),
      ];
      // Compares ratios, not stock amounts, so stock that grows in step with sales shows no
      // change. Stock of 300 on sales of 1,000 is 0.3, against 200 on 1,000, or 0.2, a period
      // earlier.
      const value = growth(cari, onceki);
      if (!value) return notComputable('Önceki dönemde stok bulunmadığı için değişim hesaplanamadı.');
      return valueOutcome(
        ctx,
        row,
        { value, sources: sourcesOf(current, earlier) },
        { onceki: pct(onceki), cari: pct(cari) },
        change(value),
      );
    },
  ),

  HD_STOK_KARSILIK: given(requireCurrent, (books, ctx, row) => {
    const [provision, stock] = [credit(books, '158'), stocks(books)];
    return ratioOutcome(
      ctx,
      row,
      provision,
      stock,
      { karsilik: tl(provision), stok: tl(stock) },
      'Stok bakiyesi bulunmadığı için oran hesaplanamadı.',
    );
  }),

  HD_KARSILIK_ASIMI: given(requireCurrent, (books, _ctx, row) => {
    const [doubtful, provision] = [debit(books, '128'), credit(books, '129')];
    // The tolerance keeps small differences from raising the flag: with 1,000 doubtful and a
    // tolerance of 1, a provision of 1,001 passes and 1,002 doesn't.
    const over = provision.value.gt(doubtful.value.plus(KKEG_LIST_TOLERANCE.value));
    return flagOutcome(
      row,
      over,
      sourcesOf(doubtful, provision),
      over ? 'Karşılık alacaktan fazla' : 'Karşılık alacağı aşmıyor',
      { karsilik: tl(provision), alacak: tl(doubtful) },
    );
  }),

  HD_KUR_DEGERLEME: given(requireReturn, ({ yabanciPara }, ctx, row) => {
    const books = requireIncome(ctx);
    if (isOutcome(books)) return books;
    // Missing amounts count as zero, and so does a missing table; the position is then zero and
    // the flag can't be raised.
    const position = sumOf(
      [yabanciPara?.usdTl, yabanciPara?.eurTl, yabanciPara?.digerTl],
      (amount) => amount ?? ZERO,
    );
    const [gain, loss] = [credit(books, '646'), debit(books, '656')];
    // A booking on either account is enough to clear the flag, whatever its size; the amounts
    // aren't compared with the position.
    const holds = position.gt(0) && gain.value.isZero() && loss.value.isZero();
    const vars = { yp: yabanciPara ? tl(position) : 'beyannamede tablo yok', kar: tl(gain), zarar: tl(loss) };
    return flagOutcome(
      row,
      holds,
      [...sourcesOf(gain, loss), ...answerSources(ctx, 'kv_beyanname')],
      holds ? 'Kur farkı kaydı yok' : NOT_MET,
      vars,
    );
  }),
};
