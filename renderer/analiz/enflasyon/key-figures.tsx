import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { EnflasyonView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import { COEFFICIENT_PLACES, INFLATION_FIGURE_LABELS } from '#shared/kapanis/inflation-effect.ts';
import { formatInteger } from '#shared/text/display.ts';
import { FigureRows } from '../defter/figure-rows.tsx';

interface Props {
  view: EnflasyonView;
}

const labels = INFLATION_FIGURE_LABELS;

export function KeyFigures({
  view: { coefficient, estimatedEffect, recordedEffect, netMonetaryPosition },
}: Props) {
  const indices = [
    [coefficient.baseMonth, coefficient.baseIndex],
    [coefficient.endMonth, coefficient.endIndex],
  ] as const;
  return (
    <KpiGrid className="grid-cols-[repeat(auto-fit,minmax(17rem,1fr))]">
      <KpiCard
        title={labels.coefficient}
        value={coefficient.value}
        decimals={COEFFICIENT_PLACES}
        subtitle={indices.map(([month, index]) => (
          <div key={month} className="flex min-h-6 items-center justify-between gap-2">
            Yİ-ÜFE {month}
            <Figure value={index} />
          </div>
        ))}
      />
      <KpiCard
        title={labels.estimatedEffect}
        value={estimatedEffect}
        subtitle="Dönemin tek katsayısıyla düzeltme yapılsaydı doğacak fark."
      />
      {recordedEffect && (
        <KpiCard
          title={labels.recordedEffect}
          value={recordedEffect}
          subtitle="Mizandaki düzeltme kârı veya zararı."
        />
      )}
      <KpiCard
        title={labels.netMonetaryPosition}
        value={netMonetaryPosition}
        subtitle="Parasal varlıklar − parasal yükümlülükler. Eksi ise enflasyon şirketin lehinedir."
      />
    </KpiGrid>
  );
}

export function RatiosAndGroups({ view: { ratios, groups } }: Props) {
  return (
    <div className="grid gap-4 xl:grid-cols-2">
      <Card title="Raporlanan ve düzeltilmiş oranlar">
        <PlainTable
          caption="Oranlar"
          headers={['Oran', 'Raporlanan', 'Düzeltilmiş']}
          className="[&_th[scope=col]:not(:first-child)]:text-right"
        >
          {ratios.map(({ code, name, reported, adjusted }) => (
            <tr key={code}>
              <th scope="row">{name}</th>
              <td>
                <Figure value={reported} />
              </td>
              <td>
                <Figure value={adjusted} />
              </td>
            </tr>
          ))}
        </PlainTable>
      </Card>
      <FigureRows
        title="Parasal ve parasal olmayan kalemler"
        rows={groups.map(({ label, total, lineCount, unverifiedCount }) => ({
          label,
          value: total,
          hint: `${formatInteger(lineCount)} hesap${unverifiedCount ? `; ${formatInteger(unverifiedCount)} tanesi doğrulanmalı` : ''}`,
        }))}
      />
    </div>
  );
}
