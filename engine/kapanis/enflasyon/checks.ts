/*
 * Turns the traces of an adjustment in a trial balance into three checks: whether 698 was closed,
 * whether the gain or loss reached 648 / 658, and whether capital differences stand on 502 / 503.
 * Each check pairs the account group's figure with a verdict, a status and message chosen from the
 * duty and the traces. The verdict functions are chains of early returns, so a later line relies
 * on what the earlier ones ruled out. Where a balance alone proves nothing they ask looksAdjusted,
 * or answer 'belirlenemedi'.
 */
import { groupFigure } from '#shared/analiz/tablolar/lines/group-sum.ts';
import { NO_BALANCE_SHEET, UNKNOWN_BALANCE } from '#shared/analiz/tablolar/lines/income-alone.ts';
import {
  INFLATION_CHECK_STATUS_LABELS,
  type InflationCheckStatus,
} from '#shared/kapanis/inflation-effect.ts';
import type { Figure } from '#shared/money/figure.ts';
import { formatTRY } from '#shared/text/display.ts';
import { looksAdjusted, type Traces } from './traces.ts';

export interface InflationCheck {
  code: string;
  title: string;
  status: InflationCheckStatus;
  statusLabel: string;
  message: string;
  basis: string;
  figure: Figure;
}

/**
 * Status and message travel together, so a branch can't set one and forget the other.
 */
type Verdict = readonly [InflationCheckStatus, message: string];

const check = (
  code: string,
  title: string,
  basis: string,
  figure: Figure,
  [status, message]: Verdict,
): InflationCheck => ({
  code,
  title,
  status,
  message,
  basis,
  statusLabel: INFLATION_CHECK_STATUS_LABELS[status],
  figure,
});

/**
 * The checks come back in this fixed order whatever the duty; one that doesn't apply is reported
 * as 'uygulanmaz' instead of being left out. With income accounts alone the capital check shows
 * UNKNOWN_BALANCE, since an absent balance sheet doesn't mean a zero balance.
 */
export const inflationChecks = (traces: Traces): InflationCheck[] => [
  check(
    'HESAP_698',
    'Enflasyon düzeltme hesabının kapatılması (698)',
    '555 Sıra No.lu VUK Genel Tebliği; 12 Sıra No.lu MSUGT: 698 hesabı düzeltmenin sonunda kapatılır.',
    groupFigure(traces.adjustmentAccount),
    adjustmentAccountVerdict(traces),
  ),
  check(
    'HESAP_648_658',
    'Düzeltme kârı veya zararı (648 / 658)',
    'VUK mükerrer md. 298/A, geçici md. 33 ve 37; 555, 560 ve 563 Sıra No.lu VUK Genel Tebliğleri.',
    groupFigure(traces.result),
    resultVerdict(traces),
  ),
  check(
    'HESAP_502',
    'Sermaye düzeltmesi farkları (502 / 503)',
    'VUK mükerrer md. 298/A-5: fark sermayeye eklenebilir; başka hesaba aktarılır veya işletmeden çekilirse vergilendirilir.',
    traces.isIncomeAlone ? UNKNOWN_BALANCE : groupFigure(traces.capitalDifferences),
    capitalVerdict(traces),
  ),
];

/**
 * An open balance on 698 is a warning under each duty, so it is tested first; the duty only
 * changes the remedy in the message.
 */
function adjustmentAccountVerdict(traces: Traces): Verdict {
  const { duty, adjustmentAccount } = traces;
  if (adjustmentAccount.found) {
    // The first adjustment goes to the results of past years, later ones to the period's result.
    // With duty 'yok' the target isn't used.
    const target = duty === 'ilk' ? '570 / 580' : '648 / 658';
    const remedy =
      duty === 'yok'
        ? 'düzeltme dönemi olmadığı için kaydın nedenini inceleyin'
        : `bakiye ${target} hesabına aktarılarak kapatılmalıdır`;
    return ['uyari', `698 hesabı ${formatTRY(adjustmentAccount.value.abs())} bakiye veriyor; ${remedy}.`];
  }
  if (duty === 'yok') return ['uygulanmaz', 'Düzeltme dönemi değil; 698 hesabı bakiye vermiyor.'];
  // 698 has no balance here, so looksAdjusted can only rest on 648 / 658, on turnover of the
  // accounts or on new capital differences.
  if (looksAdjusted(traces)) return ['yapilmis', 'Düzeltmenin izleri var ve 698 hesabı bakiye vermiyor.'];
  return [
    'belirlenemedi',
    '698 hesabı bakiye vermiyor; mizan, hesabın bu dönemin düzeltmesiyle çalışıp kapandığını göstermiyor.',
  ];
}

function resultVerdict({
  duty,
  adjustmentAccount,
  result,
  resultUsed,
  interim,
  incomeOpen,
}: Traces): Verdict {
  // Built before the branches but used only where a balance was found. Amounts are credit
  // balances, so -500 reads as a loss of 500 and 500 as a gain.
  const booked = `Net ${formatTRY(result.value.abs())} enflasyon düzeltmesi ${result.value.isNegative() ? 'zararı' : 'kârı'} kaydedilmiş`;
  if (duty === 'ilk')
    return result.found
      ? [
          'uyari',
          `${booked}; ilk düzeltmenin farkı dönem sonucuna değil, geçmiş yıllar kâr / zarar hesaplarına aktarılır.`,
        ]
      : [
          'uygulanmaz',
          'İlk düzeltmenin farkı geçmiş yıllar kâr / zarar hesaplarına aktarılır; 648 / 658 kullanılmaz.',
        ];
  if (duty === 'yok')
    return result.found
      ? [
          'uyari',
          `${booked}, ancak dönem düzeltme dönemi olarak tanımlı değil; kaydın geri alınması gerekip gerekmediğini ve vergi matrahına etkisini inceleyin.`,
        ]
      : ['uygulanmaz', 'Düzeltme dönemi değil; 648 / 658 hesapları bakiye vermiyor.'];

  // From here on the duty is 'donem'. A balance on 648 / 658 settles this check even if part of
  // the difference still lies on 698; the check of 698 reports that part.
  if (result.found) return ['yapilmis', `${booked}.`];
  if (adjustmentAccount.found)
    return [
      'yapilmamis',
      `Düzeltme farkı (${formatTRY(adjustmentAccount.value.abs())}) 698 hesabında duruyor; 648 / 658 hesabına aktarılmadığı için dönem kârına girmemiş.`,
    ];
  // Once the income accounts are closed, a zero balance on 648 / 658 says nothing, so turnover on
  // them has to decide.
  if (!incomeOpen)
    return resultUsed
      ? ['yapilmis', '648 / 658 hesapları dönem içinde çalışmış ve gelir hesaplarıyla birlikte kapatılmış.']
      : ['belirlenemedi', 'Gelir hesapları bakiye vermediği için düzeltme kârı veya zararı görülemiyor.'];
  // With open income accounts a missing balance proves an omission only at year end; in an interim
  // period it may be rightful.
  return interim
    ? [
        'belirlenemedi',
        '648 / 658 hesapları bakiye vermiyor. İlk geçici vergi döneminde düzeltme yapılmaz; brüt satışları sınırın altındaki mükellefler sonraki geçici vergi dönemlerinde de yapmaz.',
      ]
    : [
        'yapilmamis',
        'Gelir hesapları açık olduğu hâlde 648 / 658 bakiye vermiyor; yıl sonu düzeltmesi bu mizana işlenmemiş görünüyor.',
      ];
}

/**
 * Handles the case where 502 / 503 has a balance and leaves the other to absentCapitalVerdict. A
 * balance alone isn't proof, because it stays on from earlier adjustments.
 */
function capitalVerdict(traces: Traces): Verdict {
  const { duty, capitalDifferences, interim } = traces;
  if (!capitalDifferences.found) return absentCapitalVerdict(traces);
  const shown = `Sermaye düzeltmesi farkı ${formatTRY(capitalDifferences.value)}`;
  if (duty === 'yok') return ['uygulanmaz', `${shown}; düzeltme dönemi olmadığı için yeni fark beklenmez.`];
  // The same amount as in the opening balance sheet means no new difference. At year end that
  // counts as not done, in an interim period as undecided.
  if (traces.capitalDifferencesCarried)
    return [
      interim ? 'belirlenemedi' : 'yapilmamis',
      `${shown} açılış bilançosundan beri değişmemiş; sermaye bu dönemde düzeltilmemiş görünüyor.`,
    ];
  // Also reached when there is no opening balance sheet to compare with, since the carried flag is
  // then false.
  return looksAdjusted(traces)
    ? ['yapilmis', `${shown}; sermaye düzeltilmiş görünüyor.`]
    : ['belirlenemedi', `${shown}; bu dönemin mi, önceki bir düzeltmenin mi farkı olduğu anlaşılamıyor.`];
}

/**
 * The order matters: without a balance sheet 500 is missing too, and testing hasCapital first
 * would claim that there is no capital.
 */
function absentCapitalVerdict(traces: Traces): Verdict {
  if (traces.isIncomeAlone) return ['belirlenemedi', NO_BALANCE_SHEET];
  if (!traces.hasCapital) return ['uygulanmaz', 'Mizanda sermaye (500) bakiyesi yok.'];
  const absent = 'Sermaye düzeltmesi farkı (502 / 503) yok';
  // Without a duty, an absent difference needs explaining only after years in which adjustments
  // were due.
  if (traces.duty === 'yok')
    return traces.afterAdjustments
      ? [
          'belirlenemedi',
          `${absent}; önceki yılların farkı sermayeye eklenmiş, şirket sonradan kurulmuş ya da düzeltme yapılmamış olabilir.`,
        ]
      : ['uygulanmaz', `${absent}; düzeltme dönemi olmadığı için beklenmez.`];
  // No capital difference exists here, so the traces meant are those of 698 and 648 / 658.
  if (looksAdjusted(traces))
    return [
      'uyari',
      `${absent}, oysa düzeltmenin başka izleri var; fark sermayeye eklenmediyse sermaye düzeltilmemiştir.`,
    ];
  return [
    traces.interim ? 'belirlenemedi' : 'yapilmamis',
    `${absent}; fark sermayeye eklenmediyse sermaye düzeltilmemiştir.`,
  ];
}
