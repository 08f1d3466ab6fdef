/*
 * Puts a finished plan into the Turkish sentences shown with it. The actions rest on the verdict
 * each series already carries: a series with status "yok" gets none, and one with a negative week
 * is told its number, the count of such weeks and whether it might come earlier. The notes explain
 * how the totals came about, from the options in force and from the counts of records left out.
 * Nothing is reckoned anew here.
 */
import { WITHIN_GROUP_NOTE } from '../../nakit/promises/sister-money.ts';
import { seriesName } from '../plan.ts';
import type { CollectedLines } from './lines.ts';
import type { PlanExclusions } from './plan-input.ts';
import type { PlanSeries } from './series.ts';

/** What to do about each series: those with a negative week first, then those that can't be judged. */
export const buildActions = (series: readonly PlanSeries[]): string[] => [
  ...series
    .filter(({ negativeStatus }) => negativeStatus === 'var')
    .map(
      (one) =>
        `${one.converted ? 'TL karşılığında' : `${seriesName(one)} hesaplarında`} kapanış bakiyesi ${one.firstNegativeWeek}. haftada eksiye düşüyor (toplam ${one.negativeWeeks.length} eksi hafta).` +
        (one.firstNegativeUncertain
          ? ' Vadesi veya tutarı girilmemiş kalemler nedeniyle bu hafta daha erken de olabilir.'
          : '') +
        ' Önce tahsilat vadelerini ve olası tahsilatları doğrulayın; ardından ilgili haftanın ödemelerini bankayla görüşerek ertelemeyi, kullanılabilir limiti veya yeni kredi senaryosunu değerlendirin.',
    ),
  ...series
    .filter(({ negativeStatus }) => negativeStatus === 'bilinmiyor')
    .map(
      (one) =>
        `${seriesName(one)} için eksi hafta tespit edilemiyor: açılış bakiyesi veya bazı tutarlar bilinmiyor. Bakiye ve Bloke ekranından güncel bakiyeyi, eksik tutarları ilgili kayıtlardan tamamlayın.`,
    ),
];

/**
 * Each text goes on from the number put before it, so it begins in lower case and makes no full
 * sentence alone: a count of 3 gives "3 beklenen tahsilat, vadesi geçtiği için…".
 */
function exclusionNotes(excluded: PlanExclusions): string[] {
  const notes: [count: number, text: string][] = [
    [
      excluded.overdueCollections,
      'beklenen tahsilat, vadesi geçtiği için plana alınmadı; yeni vadesini girin.',
    ],
    [excluded.overduePromises, 'tahsilat sözü, günü geçtiği için plana alınmadı; sözün durumunu işleyin.'],
    [
      excluded.overdueReceivedCheques,
      'alınan çek, vadesi geçtiği için plana alınmadı; çekin durumunu işleyin.',
    ],
    [excluded.delayedBeyondHorizon, 'tahsilat, senaryodaki gecikmeyle 13 haftanın dışına çıktı.'],
    [excluded.pastLoanItems, 'senaryo kredisi kalemi, tarihi geçtiği için plana alınmadı.'],
    [excluded.undatedPayments, 'ödeme, vadesi girilmediği için plana alınamadı.'],
  ];
  // A reason that left nothing out gets no note; the others keep the order of the list above.
  return notes.filter(([count]) => count > 0).map(([count, text]) => `${count} ${text}`);
}

/**
 * `includeProbable` must be the option with which the weeks were summed, as the note simply
 * repeats it. Whether financing costs are in the plan is read from the collected lines instead.
 * The notes on the tax calendar and on sister companies appear only when they apply, and the
 * exclusions come last.
 */
export const planNotes = (
  { exclusions, taxItemCount, financingIncluded, hasSisterMoney }: CollectedLines,
  includeProbable: boolean,
): string[] => [
  'Açılış bakiyesi hesapların son serbest bakiyesidir (toplam − bloke). Vadesi geçmiş ödemeler bugüne ya da takip gününe yazılır.',
  includeProbable
    ? 'Olası tahsilatlar toplama tahmini olarak katılır.'
    : 'Olası tahsilatlar gösterilir ama toplama katılmaz.',
  financingIncluded
    ? 'Taksitsiz ürünlerin faiz ve komisyon tahmini ödemelere eklendi; vadesinde ödenen kredinin faizi anaparayla, rotatif kredininki ay sonunda ödenmiş sayılır.'
    : 'Taksitsiz ürünlerin işleyen faizi ve komisyonlar planda yoktur.',
  'Alacak senetleri planda yer almaz; tahsilini beklediğiniz senedi beklenen tahsilat olarak girin.',
  ...(taxItemCount
    ? [
        `Vergi takvimindeki ${taxItemCount} son gün için ödeme planlanmamış; tutarları bilinmediği için o haftaların toplamı kısmidir.`,
      ]
    : []),
  ...(hasSisterMoney ? [WITHIN_GROUP_NOTE] : []),
  ...exclusionNotes(exclusions),
];
