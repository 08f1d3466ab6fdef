/*
 * Builds the table cell for a covenant's latest measurement: the measured value beside a coloured
 * result badge, then the period line and, where they apply, the distance to the threshold and the
 * warnings. The badge is exported separately, so a result can be shown with the same label and
 * tone elsewhere.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { COVENANT_RESULT_LABELS, type CovenantResult } from '#shared/banka/kayit/vocabulary.ts';
import { formatMargin, formatMeasuredValue, MEASURE_AGAIN } from '#shared/banka/kovenant/texts.ts';
import type { LastMeasurement } from '#shared/contracts/banka/covenants.ts';
import { formatDate } from '#shared/text/dates.ts';

/**
 * ResultBadge indexes this map by result, so a new result needs an entry here as well as a label.
 * The const assertion keeps the tones as literal types instead of widening them to string.
 */
const TONES = { uygun: 'success', sinirda: 'warning', ihlal: 'danger', olculemedi: 'neutral' } as const;

export const ResultBadge = ({ result }: { result: CovenantResult }) => (
  <StatusBadge label={COVENANT_RESULT_LABELS[result]} tone={TONES[result]} />
);

export function LastMeasurementCell({ measurement }: { measurement: LastMeasurement | null }) {
  // A covenant without a measurement arrives as null and must leave here, since the destructuring
  // below would throw on it.
  if (!measurement) return <span className="text-muted">Henüz ölçüm yok</span>;
  const { value, unit, result, margin, periodLabel, runNo, measuredAt, basis, stale, leftOut } = measurement;
  return (
    <div className="grid gap-0.5 py-1.5">
      <div className="flex items-center gap-2">
        <span className="font-medium tabular-nums">{formatMeasuredValue(value, unit, result)}</span>
        <ResultBadge result={result} />
      </div>
      {margin && <p className="text-xs tabular-nums">Eşiğe uzaklık: {formatMargin(margin, unit)}</p>}
      <p className="text-muted text-xs">
        {periodLabel} · sürüm {runNo} · {formatDate(measuredAt)}
        {basis === 'duzeltilmis' && ' · düzeltilmiş bilanço tabanı'}
      </p>
      {leftOut && <p className="text-warning text-xs">{leftOut}</p>}
      {stale && (
        <p className="text-warning text-xs">
          Eşik, tampon veya ölçüm tabanı bu ölçümden sonra değişti; {MEASURE_AGAIN}
        </p>
      )}
    </div>
  );
}
