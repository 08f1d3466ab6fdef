/*
 * Shows how the first digits of a run's amounts are spread against the expected distribution. The
 * chosen basis is the one piece of local state; together with the run id it forms the query input,
 * so choosing another basis asks for another result. The view brings the figures, limits and
 * verdicts, and the code here only formats them: first the summary facts, then a row for each
 * digit, then sample amounts grouped by digit.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { formatInteger, formatMoney, formatNumber, formatPercent } from '#shared/text/display.ts';
import { Answered } from '../../../analiz/frame/answered.tsx';
import { useApiQuery } from '../../../app/api/hooks.ts';

/**
 * The keys go out as the query's basis and must stay in step with what it accepts; the labels are
 * only shown.
 */
const BASES = labelOptions({ otomatik: 'Otomatik seçim', toplam: 'Hareket toplamları', bakiye: 'Bakiyeler' });

/**
 * The share is a fraction held as text: "0.25" gives a width of 25%. Both bars of a row are
 * measured against the full cell, so their lengths compare directly.
 */
const Bar = ({ share, className }: { share: string; className: string }) => (
  <div className={`h-1.5 rounded-sm ${className}`} style={{ width: `${Number(share) * 100}%` }} />
);

export function Benford({ runId }: { runId: string }) {
  // Lives only as long as the component: VergiRiskiPage keys its section on the run, so another
  // run starts again from "otomatik".
  const [basis, setBasis] = useState('otomatik');
  const query = useApiQuery('uyum.benford', { runId, basis });
  // An absent mad or chiSquare passes through as it is instead of being formatted beside a limit.
  // The warning badge follows the view's significant flag, not a comparison made here.
  return (
    <Card
      title="Benford ilk hane analizi"
      className="grid-cols-1"
      actions={
        <div className="w-48">
          <OptionSelect
            id="benford-tabani"
            label="İncelenen tutarlar"
            size="sm"
            value={basis}
            onChange={setBasis}
            options={BASES}
          />
        </div>
      }
    >
      <Answered query={query} what="Benford analizi">
        {(view) => (
          <>
            <FactList
              items={{
                Sonuç: `${view.conformityLabel}. ${view.message}`,
                Örneklem: `${formatInteger(view.sampleSize)} tutar (en az ${formatInteger(view.minSample)} gerekir). ${view.basisNote}`,
                'Ortalama mutlak sapma':
                  view.mad && `${formatNumber(view.mad, 4)} (sınır ${formatNumber(view.limits.sinirda, 3)})`,
                'Ki-kare':
                  view.chiSquare &&
                  `${formatNumber(view.chiSquare)} (sınır ${formatNumber(view.limits.chiCritical, 3)})`,
              }}
            />
            <PlainTable
              caption="İlk hanelerin dağılımı"
              headers={['Rakam', 'Adet', 'Gözlenen', 'Beklenen', 'Gözlenen (üstte) ve beklenen', 'Sapma']}
            >
              {view.digits.map(({ digit, count, observed, expected, deviation, significant }) => (
                <tr key={digit} className="tabular-nums">
                  <td>{digit}</td>
                  <td>{formatInteger(count)}</td>
                  <td>{formatPercent(observed)}</td>
                  <td>{formatPercent(expected)}</td>
                  <td aria-hidden className="w-2/5">
                    <Bar share={observed} className="mb-0.5 bg-accent" />
                    <Bar share={expected} className="bg-border" />
                  </td>
                  <td>
                    {formatPercent(deviation)}{' '}
                    {significant && <StatusBadge tone="warning" label="Belirgin" />}
                  </td>
                </tr>
              ))}
            </PlainTable>
            <FactList
              items={Object.fromEntries(
                view.examples.map(({ digit, items }) => [
                  `${digit} ile başlayan örnekler`,
                  items.map(({ label, amount }) => `${label}: ${formatMoney(amount)}`).join('; '),
                ]),
              )}
            />
          </>
        )}
      </Answered>
    </Card>
  );
}
