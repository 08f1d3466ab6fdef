/*
 * Shows how return on equity splits into factors, in a three-step and a five-step form, and which
 * factors moved it between two periods. The figures arrive ready in the view, and nothing is
 * calculated here. Each of the two forms has a decomposition table and a bridge table. When a
 * current decomposition or a bridge isn't available, its reason stands in place of the table.
 * Figures of the previous period are wrapped in `OfComparedRun`, those of the current one are not.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type {
  AdvancedRatiosView,
  BridgeDto,
  DecompositionDto,
} from '#shared/contracts/oran/analiz-gelismis.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { FigureCell, FigureTable } from '../frame/figure-table.tsx';
import { Headed } from '../frame/headed.tsx';
import { OfComparedRun } from '../frame/statement-trace.tsx';

export function DupontCard({ dupont }: Pick<AdvancedRatiosView, 'dupont'>) {
  const { previousLabel } = dupont;
  return (
    <Card
      title="DuPont ayrıştırması"
      description="Özkaynak kârlılığının marj, verimlilik ve kaldıraçtan hangisinden geldiğini gösterir. Dönem sonu bakiyeleri kullanılır; çarpım 28 oranlık ROE ile aynıdır."
    >
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <Headed title="3 aşamalı ayrıştırma">
          <DecompositionTable
            title="3 aşamalı ayrıştırma"
            current={dupont.current3}
            previous={dupont.previous3}
            previousLabel={previousLabel}
          />
        </Headed>
        <Headed title="5 aşamalı ayrıştırma">
          <DecompositionTable
            title="5 aşamalı ayrıştırma"
            current={dupont.current5}
            previous={dupont.previous5}
            previousLabel={previousLabel}
          />
        </Headed>
        <Headed title="Dönemler arası köprü (3 aşama)">
          <BridgeTable title="3 aşamalı köprü" bridge={dupont.bridge3} />
        </Headed>
        <Headed title="Dönemler arası köprü (5 aşama)">
          <BridgeTable title="5 aşamalı köprü" bridge={dupont.bridge5} />
        </Headed>
      </div>
      <p className="text-muted text-sm">
        Köprü sıralı ikame yöntemiyle kurulur: bileşenler sırasıyla önceki dönemden cari döneme taşınır;
        etkilerin toplamı ROE değişimine eşittir, sıra değişirse bileşen etkileri değişebilir.
      </p>
      <BulletList items={dupont.comments} emptyText="Yorum yok." />
    </Card>
  );
}

/**
 * Two states have to be told apart: `previous` may be null, or it may be there but not available.
 * The first removes the column, the second keeps it without values.
 */
interface DecompositionProps {
  title: string;
  current: DecompositionDto;
  previous: DecompositionDto | null;
  /**
   * Heads the previous column; when it is null the heading falls back to "Önceki".
   */
  previousLabel: string | null;
}

/**
 * Without a current decomposition the previous one isn't shown either, even if it is available.
 */
function DecompositionTable({ title, current, previous, previousLabel }: DecompositionProps) {
  if (!current.available) return <Notice tone="warning">{current.reason}</Notice>;
  // Gives the previous period's cell of a row. It tests the same `previous` as the headers do, so
  // the number of cells matches the number of headings. An unavailable decomposition still gives a
  // cell, with null as its value, which keeps the current figures in their own column.
  const before = (value: FigureDto | undefined) =>
    previous && (
      <OfComparedRun>
        <FigureCell value={previous.available ? value : null} />
      </OfComparedRun>
    );
  // Factors of the two periods are paired by position, not by code: the second current factor
  // stands beside `previous.factors[1]`. Both lists must therefore keep the same order. A factor
  // missing from the end of the previous list gives undefined and not an error.
  return (
    <FigureTable
      caption={title}
      headers={['Bileşen', ...(previous ? [previousLabel ?? 'Önceki'] : []), 'Cari']}
    >
      {current.factors.map(({ code, label, formula, value }, index) => (
        <tr key={code}>
          <th scope="row">
            {label}
            <span className="block text-muted text-xs">{formula}</span>
          </th>
          {before(previous?.factors[index]?.value)}
          <FigureCell value={value} />
        </tr>
      ))}
      <tr className="font-semibold">
        <th scope="row">
          <strong className="font-semibold">Özkaynak kârlılığı (ROE)</strong>
        </th>
        {before(previous?.roe)}
        <FigureCell value={current.roe} />
      </tr>
    </FigureTable>
  );
}

/**
 * A null bridge means that there is no earlier analysis to start from, while an unavailable one
 * exists but carries a reason. Each gets its own notice, and the second is a warning.
 */
function BridgeTable({ title, bridge }: { title: string; bridge: BridgeDto | null }) {
  if (!bridge) return <Notice>Köprü için önceki dönemin analizi gerekir.</Notice>;
  if (!bridge.available) return <Notice tone="warning">{bridge.reason}</Notice>;
  // The rows read as a sum from top to bottom. For example, a previous ROE of 10 with effects of
  // 3, -1 and 2 has a total change of 4 and a current ROE of 14. The badge goes to the step whose
  // code equals `dominant`.
  return (
    <FigureTable caption={title} headers={['Adım', 'ROE']}>
      <tr className="text-muted">
        <th scope="row">Önceki dönem ROE</th>
        <OfComparedRun>
          <FigureCell value={bridge.previousRoe} />
        </OfComparedRun>
      </tr>
      {bridge.steps.map(({ code, label, effect }) => (
        <tr key={code}>
          <th scope="row">
            {label} etkisi{' '}
            {code === bridge.dominant && (
              <StatusBadge tone="accent" label="En büyük etki" hideSymbol className="ml-1 h-5" />
            )}
          </th>
          <FigureCell value={effect} />
        </tr>
      ))}
      <tr className="font-semibold">
        <th scope="row">
          <strong className="font-semibold">Toplam değişim</strong>
        </th>
        <FigureCell value={bridge.total} />
      </tr>
      <tr className="text-muted">
        <th scope="row">Cari dönem ROE</th>
        <FigureCell value={bridge.currentRoe} />
      </tr>
    </FigureTable>
  );
}
