/*
 * Compares the direct method's activity totals with those of the indirect method and explains the
 * gap in Turkish sentences. Each activity becomes a row holding both figures and their difference,
 * and the reasons beside the rows put amounts on what can cause one. The first row's difference
 * then feeds the summary sentence. Without an available indirect table nothing is compared and an
 * empty bridge with a reason comes back.
 */
import type { Figure } from '../../../money/figure.ts';
import { formatTRY } from '../../../text/display.ts';
import { differenceFigure } from './balances.ts';
import type { ClassRow } from './classes.ts';
import {
  ACTIVITY_LABELS,
  type ActivityFigures,
  type CashFigures,
  type CashflowBridge,
  type ComparedCashflow,
  noBridge,
} from './direct-cash-flow.ts';

const NO_INDIRECT =
  'Dolaylı nakit akış tablosu yok; önceki yılın yıllık dönemini analiz edip bu dönemi yeniden çalıştırın.';

/** Sets the activities beside those of the indirect method, and names what the two can differ by. */
export function buildBridge(
  indirect: ComparedCashflow | null,
  activities: ActivityFigures,
  cash: CashFigures,
  unclassified: ClassRow | undefined,
): CashflowBridge {
  // A null table and an unavailable one without a reason both fall back to the general text.
  if (!indirect?.available) return noBridge(indirect?.reason ?? NO_INDIRECT);
  const { faaliyet, yatirim, finansman } = indirect.figures;
  // The difference is direct minus indirect: 75 against 70 gives 5, so a positive one means the
  // direct method shows more cash.
  const row = (key: 'isletme' | 'yatirim' | 'finansman', compared: Figure) => ({
    key,
    label: ACTIVITY_LABELS[key],
    indirect: compared,
    direct: activities[key],
    difference: differenceFigure(activities[key], compared, `${ACTIVITY_LABELS[key]} farkı`),
  });
  const rows = [row('isletme', faaliyet), row('yatirim', yatirim), row('finansman', finansman)];
  // Closing minus opening, so this is the movement of the accounts outside the statements over the
  // period, not their balance.
  const outside = differenceFigure(
    cash.outsideClosing,
    cash.outsideOpening,
    'Ekstre kapsamı dışındaki hesapların değişimi',
  );
  const reasons = [
    {
      key: 'kapsam',
      label: 'Ekstre kapsamı dışındaki hesaplar',
      amount: outside,
      text: 'Ekstresi olmayan banka hesaplarının hareketleri yalnız dolaylı tabloda yer alır.',
    },
    ...(unclassified?.lineCount
      ? [
          {
            key: 'siniflandirilamayan',
            label: unclassified.label,
            amount: unclassified.net,
            text: 'Sınıfı bilinmeyen satırlar işletme faaliyetlerinde gösterilir; yatırım ya da finansmana ait olabilirler.',
          },
        ]
      : []),
  ];
  // The summary reads the first row, so the operating activities must stay first in the rows.
  return { available: true, reason: null, rows, reasons, summary: summaryOf(rows[0]?.difference) };
}

function summaryOf(difference: Figure | undefined): string {
  // A Decimal of zero is still a truthy object, so this catches just a missing figure or value;
  // zero is handled next.
  if (!difference?.value) return 'İşletme faaliyetlerinin iki yöntemle farkı hesaplanamadı.';
  if (difference.value.isZero()) return 'İşletme faaliyetlerinden net nakit iki yöntemde de aynı.';
  const direction = difference.value.isNegative() ? 'düşük' : 'yüksek';
  return `İşletme faaliyetlerinden net nakit, doğrudan yöntemde dolaylı yönteme göre ${formatTRY(difference.value.abs())} daha ${direction}.`;
}
