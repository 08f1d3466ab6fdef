/*
 * Measures a firm's balance sheet against three limits for public tenders: current ratio, equity
 * ratio and short-term bank debt to equity. Limits are read first, then construction over several
 * years is taken out of the totals, and the three criteria are worked out as rows that hold both
 * the text and the verdict. These rows feed the detail lines and the list of failures alike, so
 * the two can't disagree.
 */
import { groupAmount } from '#shared/analiz/tablolar/balance/read.ts';
import { accountSum } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { formatRatio, formatTRY } from '#shared/text/display.ts';
import { type ComplianceTest, lackingParameters, notComputable, totalsOf } from './test.ts';

/**
 * Only these accounts count as short-term bank debt; other short-term debts affect the current
 * ratio alone.
 */
const SHORT_TERM_BANK_DEBT = ['300', '303'];

/**
 * Shows a quotient for the reader only. A divisor of zero or less gives 'tanımsız', which avoids a
 * division by zero and a ratio whose sign would mislead.
 */
const worked = (above: Decimal, below: Decimal) =>
  `${formatTRY(above)} / ${formatTRY(below)} = ${below.greaterThan(0) ? formatRatio(above.div(below), 3) : 'tanımsız'}`;

export const TENDER_TEST: ComplianceTest = {
  code: 'IHALE_YETERLIK',
  name: 'Kamu ihalesi mali yeterlik',
  basis: '4734 sayılı Kanunun uygulama yönetmelikleri (bilanço yeterlik kriterleri)',
  evaluate({ lines, sheet }, ask) {
    const leastCurrent = ask.decimal('IHALE_CARI_ORAN_MIN');
    const leastEquity = ask.decimal('IHALE_OZKAYNAK_ORAN_MIN');
    const mostBank = ask.decimal('IHALE_KV_BANKA_ORAN_MAX');
    // The criteria are judged together, so one missing limit stops the whole test.
    if (!leastCurrent || !leastEquity || !mostBank) return lackingParameters(ask);

    // Costs and progress payments of construction over several years stay out of the criteria.
    const construction = groupAmount(sheet, 'DONEN', '17');
    const progressPayments = groupAmount(sheet, 'KVYK', '35');
    const { equity, ...totals } = totalsOf(sheet);
    // The construction costs are part of current assets and hence of total assets, so they leave
    // both. Equity stays as it is.
    const current = totals.current.minus(construction);
    const assets = totals.assets.minus(construction);
    const shortTerm = totals.shortTerm.minus(progressPayments);
    const bankDebt = accountSum(lines, SHORT_TERM_BANK_DEBT, 'alacak');
    // Checked after the deduction, since a firm whose assets are nearly all construction costs may
    // have nothing left.
    if (!assets.greaterThan(0))
      return notComputable('Aktif toplamı pozitif olmadığı için kriterler hesaplanamadı.');

    // Limits are multiplied out instead of dividing, so a zero divisor does no harm: with current
    // assets of 100 and no short-term debt, 100 ≥ 0 meets the first criterion though its ratio is
    // undefined. The first two accept equality, the third doesn't and also demands positive
    // equity.
    const criteria = [
      [
        'Cari oran',
        worked(current, shortTerm),
        `en az ${formatRatio(leastCurrent)}`,
        current.gte(shortTerm.times(leastCurrent)),
      ],
      [
        'Öz kaynak oranı',
        worked(equity, assets),
        `en az ${formatRatio(leastEquity)}`,
        equity.gte(assets.times(leastEquity)),
      ],
      [
        'Kısa vadeli banka borcu / öz kaynak',
        worked(bankDebt, equity),
        `${formatRatio(mostBank)} altında`,
        equity.greaterThan(0) && bankDebt.lessThan(equity.times(mostBank)),
      ],
    ] as const;
    // An empty array drops a criterion that is met, so only the names of the failed ones remain.
    // Lowercasing follows Turkish rules, which treat dotted and dotless i apart.
    const failed = criteria.flatMap(([name, , , met]) => (met ? [] : name.toLocaleLowerCase('tr')));
    const detailLines = [
      `Yıllara yaygın inşaat maliyetleri (17) ${formatTRY(construction)} varlıklardan, hakedişleri (35) ${formatTRY(progressPayments)} kısa vadeli borçlardan düşüldü.`,
      ...criteria.map(
        ([name, sum, limit, met]) =>
          `${name} = ${sum}; ${limit} olmalı: ${met ? 'sağlanıyor' : 'sağlanmıyor'}`,
      ),
    ];
    // One failed criterion is enough for the warning, whatever the other two show.
    return failed.length
      ? {
          status: 'DIKKAT',
          resultText: `Bilanço kriterleri birlikte sağlanmıyor: ${failed.join(', ')}.`,
          detailLines,
          action:
            'İhaleye katılacaksanız önceki yılların bilançolarını ve ihale dokümanının aradığı yılı kontrol edin.',
        }
      : {
          status: 'UYGUN',
          resultText: 'Üç bilanço kriteri de sağlanıyor.',
          detailLines,
          action: 'İş hacmi kriterini ihale dokümanına göre ayrıca kontrol edin.',
        };
  },
};
