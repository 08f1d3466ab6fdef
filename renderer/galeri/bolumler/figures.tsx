/*
 * Shows the components that display figures: cards, single values, money cells, a band scale, a
 * calendar and charts. The data is built once at module level, and FigureSamples only passes it
 * on, so there is no state and no loading. Most figure records come from the amount helper, which
 * starts from one complete record and lets each case override what makes it different. This makes
 * the status, unit and missing-value cases easy to compare side by side.
 */
import { WalletIcon } from 'lucide-react';
import { ChartCard } from '#kit/charts/chart-card.tsx';
import { BandScale } from '#kit/figures/band-scale.tsx';
import { CalendarHeat } from '#kit/figures/calendar-heat.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import type { FigureRecord } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { notifyInfo } from '#kit/messages/toasts.ts';
import { Demo } from '../demo.tsx';

/**
 * The amounts are decimal strings with a point, and they add up to the default value in amount
 * below: 1250000.5 + 11250000 = 12500000.5. Change one side and the figure no longer agrees with
 * its sources.
 */
const SOURCES = [
  { kind: 'mizan', id: '100', label: '100 Kasa', amount: '1250000.5', date: '2025-12-31' },
  { kind: 'mizan', id: '102', label: '102 Bankalar', amount: '11250000', date: '2025-12-31' },
];
/**
 * The overrides are spread last, so they win over the defaults. The merge is shallow: amount({
 * value: '-48250', sources: [] }) keeps status 'kesin' and unit 'para', but its empty list
 * replaces SOURCES completely.
 */
const amount = (rest: Partial<FigureRecord>): FigureRecord => ({
  value: '12500000.5',
  status: 'kesin',
  unit: 'para',
  sources: SOURCES,
  ...rest,
});
/**
 * The first item of each pair is both the visible label and the React key, so labels must stay
 * unique. The cases separate a value that is absent (null, with the missing inputs named) from one
 * that is present but not a number ('yok').
 */
const FIGURES: readonly (readonly [string, FigureRecord])[] = [
  ['Kesin', amount({})],
  ['Kesin, eksi', amount({ value: '-48250', sources: [] })],
  ['Tahmini', amount({ status: 'tahmini', sources: [] })],
  ['Kısmi', amount({ status: 'kismi', missing: ['Aralık mizanı'] })],
  ['Eksik', amount({ value: null, status: 'eksik', missing: ['Öz kaynak', 'Dönem kârı'] })],
  ['Okunamayan', amount({ value: 'yok' })],
  ['Oran', amount({ value: '0.1234', unit: 'yuzde', sources: [] })],
  ['Metin', amount({ value: '-3 gün gecikme', unit: 'metin', sources: [] })],
];
const TREND = [4, 6, 5, 8, 7, 9, 12];
const MONTHS = ['Oca', 'Şub', 'Mar', 'Nis', 'May', 'Haz'];
/**
 * The outflow for 'Nis' (index 3) is null rather than 0, giving the chart a month without data.
 * Outflow grows faster than inflow: at index 4 it is 1,780,000 against 1,800,000, and at index 5
 * it is 2,000,000 against 1,950,000, so the two series cross.
 */
const CASH = MONTHS.map((ay, index) => ({
  ay,
  giris: 1_200_000 + index * 150_000,
  cikis: index === 3 ? null : 900_000 + index * 220_000,
}));
/**
 * Amounts are in minor units, so 125_000_000 is 1,250,000.00 TRY and 4_500_000 is 45,000.00 USD.
 * The last day has a count but no amount or currency. All the dates fall in 2026-02, the month
 * given to CalendarHeat.
 */
const PAYMENTS = [
  { date: '2026-02-05', count: 3, amountMinor: 125_000_000, currency: 'TRY' },
  { date: '2026-02-16', count: 1, amountMinor: 4_500_000, currency: 'USD' },
  { date: '2026-02-20', count: 2 },
];

export function FigureSamples() {
  // The bands of a scale meet at shared edges, and the outer ones leave out from or to because
  // they are open-ended; 1.42 falls between 1 and 1.5, in 'kabul'. MoneyCell also takes minor
  // units, so -150000 is -1,500.00. The second chart reads the same CASH rows but only the giris
  // series, which has no empty month.
  return (
    <>
      <Demo title="KpiGrid, KpiCard">
        <KpiGrid>
          <KpiCard
            title="Hazır değerler"
            value={amount({})}
            subtitle="31.12.2025 mizanı"
            sparkline={TREND}
            icon={<WalletIcon />}
            onClick={() => notifyInfo('Kart açıldı.')}
          />
          <KpiCard title="Net borç" value={amount({ value: '-98765432101.25', status: 'kismi' })} />
          <KpiCard title="Cari oran" value={amount({ value: '1.42', unit: 'oran', status: 'tahmini' })} />
          <KpiCard
            title="Alacak tahsil süresi"
            value={amount({ value: null, status: 'eksik', unit: 'gun' })}
          />
        </KpiGrid>
      </Demo>
      <div className="grid gap-5 xl:grid-cols-2">
        <Demo title="Figure">
          <dl className="grid gap-2">
            {FIGURES.map(([name, value]) => (
              <div key={name} className="flex justify-between gap-4">
                <dt className="text-muted">{name}</dt>
                <dd>
                  <Figure value={value} />
                </dd>
              </div>
            ))}
          </dl>
        </Demo>
        <Demo title="MoneyCell">
          <div className="grid w-48 gap-2">
            <MoneyCell minor={-150000} currency="TRY" />
            <MoneyCell minor={150000} status="tahmini" />
            <MoneyCell minor={150000} status="kismi" currency="USD" />
            <MoneyCell status="eksik" />
            <MoneyCell amount={null} />
          </div>
        </Demo>
        <Demo title="BandScale">
          <BandScale
            value="1.42"
            thresholdSource="sektor"
            naceCode="47.11"
            segments={[
              { band: 'kritik', to: 1 },
              { band: 'kabul', from: 1, to: 1.5 },
              { band: 'iyi', from: 1.5, to: 2 },
              { band: 'asiri', from: 2 },
            ]}
          />
          <BandScale
            value={null}
            thresholdSource="genel"
            segments={[
              { band: 'zayif', to: 5 },
              { band: 'iyi', from: 5 },
            ]}
          />
        </Demo>
        <Demo title="CalendarHeat">
          <CalendarHeat month="2026-02" days={PAYMENTS} />
        </Demo>
        <ChartCard
          title="Nakit akışı"
          description="Milyon TL"
          type="bar"
          data={CASH}
          xKey="ay"
          valueFormat="money"
          series={[
            { key: 'giris', label: 'Giriş' },
            { key: 'cikis', label: 'Çıkış' },
          ]}
        />
        <ChartCard
          title="Cari oran"
          type="line"
          data={CASH}
          xKey="ay"
          series={[{ key: 'giris', label: 'Oran' }]}
          valueFormat="money"
        />
      </div>
    </>
  );
}
