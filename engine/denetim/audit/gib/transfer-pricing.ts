/*
 * Examines dealings with related parties: foreign ones without documents, their share of net
 * sales, and the largest deviation from the comparable price. Each evaluator starts from the rows
 * that requireRelated supplies. A list taken from the ledger may lack the details a scenario
 * needs, and then the outcome asks for them instead of reading their absence as a good sign.
 */
import { D } from '#shared/money/decimal.ts';
import {
  isTrade,
  relatedSum,
  requireRelated,
  sistemListesiBilgisiz,
  tradeOfWholeYear,
} from '../toolkit/answers.ts';
import { netSales } from '../toolkit/books.ts';
import { given, requireIncome, ZERO_SALES } from '../toolkit/guards.ts';
import {
  type Evaluators,
  graded,
  isOutcome,
  notComputable,
  ratioOutcome,
  result,
  valueOutcome,
} from '../toolkit/outcomes.ts';
import { count, tl } from '../toolkit/values.ts';

const FROM_LEDGER = 'İlişkili taraf listesi sistemdeki muavinden alındı ama';

export const TRANSFER_EVALUATORS: Evaluators = {
  TF_YURTDISI: given(requireRelated, ({ rows }, ctx, row) => {
    // Has to come before the filter: with no foreign marks recorded, the count would be zero and
    // look like an absence of foreign dealings.
    if (sistemListesiBilgisiz(rows))
      return notComputable(
        `${FROM_LEDGER} yurt dışı işlem bilgisi kayıtlarda yok; ilişkili kişi işlemlerinde yurt dışı işaretini girin.`,
        'iliskili',
      );
    const abroad = rows.filter((each) => each.abroad);
    // Anything but a clear yes counts as undocumented, an unknown answer included.
    const undocumented = abroad.filter(({ documented }) => documented !== 'evet').length;
    const sum = relatedSum(ctx, abroad);
    // One undocumented foreign dealing is enough to raise the level; neither the amount nor a
    // threshold plays a part.
    return result(row, graded(undocumented > 0, false), sum, {
      tutar: tl(sum),
      adet: count(abroad.length),
      eksik: count(undocumented),
    });
  }),

  TF_ILISKILI_PAY: given(requireRelated, ({ rows }, ctx, row) => {
    const books = requireIncome(ctx);
    if (isOutcome(books)) return books;
    const trade = rows.filter(isTrade);
    const yearly = tradeOfWholeYear(ctx, trade);
    // A value here is already a finished outcome, so it is passed on before any sum is set against
    // the sales.
    if (yearly) return yearly;
    if (!trade.length && sistemListesiBilgisiz(rows))
      return notComputable(
        `${FROM_LEDGER} ilişkili kişilerle alış ve satış işlemleri kayıtlarda yok; bu işlemleri ilişkili kişi işlemlerinde girin.`,
        'iliskili',
      );
    const sum = relatedSum(ctx, trade);
    return ratioOutcome(ctx, row, sum, netSales(books), { tutar: tl(sum) }, ZERO_SALES);
  }),

  TF_EMSAL_SAPMA: given(requireRelated, ({ rows }, ctx, row) => {
    // Parties without a deviation drop out, while a deviation of zero stays in. Sorting by
    // absolute size puts -0.30 ahead of 0.20.
    const [largest] = rows
      .flatMap((party) =>
        party.priceDeviation === null ? [] : { party, deviation: D(party.priceDeviation) },
      )
      .sort((a, b) => b.deviation.abs().comparedTo(a.deviation.abs()));
    if (!largest)
      return notComputable('İlişkili kişi işlemlerinde emsal sapma oranı girilmemiş.', 'iliskili');
    const { party, deviation } = largest;
    // The limit is applied to the absolute deviation, so prices too low and too high are treated
    // alike; the sign survives only in the wording.
    return valueOutcome(
      ctx,
      row,
      { ...relatedSum(ctx, [party]), value: deviation.abs() },
      { islem: `${party.name}, ${deviation.lt(0) ? 'emsalden düşük' : 'emsalden yüksek'} fiyat` },
    );
  }),
};
