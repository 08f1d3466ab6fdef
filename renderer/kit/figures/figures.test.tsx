import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { renderInKit } from '../testing/kit-frame.tsx';
import { markerPosition, positionOf, scaleDomain, thresholdsOf } from './band-positions.ts';
import { BandScale } from './band-scale.tsx';
import { monthDays } from './calendar-heat.tsx';
import { Figure } from './figure.tsx';
import type { FigureRecord } from './format-figure.ts';
import { KpiCard } from './kpi-card.tsx';
import { MoneyCell } from './money-cell.tsx';

const record = (fields: Partial<FigureRecord>): FigureRecord => ({
  value: '12',
  status: 'kesin',
  sources: [],
  unit: 'para',
  ...fields,
});

test.each<[string, Partial<FigureRecord>, string]>([
  ['an exact amount', { value: '-1500.5' }, '−1.500,50 ₺'],
  ['a missing value, whatever stands in it', { status: 'eksik' }, 'Bilgi bekleniyor'],
  ['no value', { value: null }, 'Bilgi bekleniyor'],
  ['an unreadable value', { value: 'yok' }, 'Bilgi bekleniyor'],
  ['a text as it is', { value: '-3 gün', unit: 'metin' }, '-3 gün'],
  ['an estimate', { status: 'tahmini' }, '~12,00 ₺ Tahmini değer'],
  ['a partial sum', { status: 'kismi' }, '12,00 ₺* Kısmi toplam'],
])('a figure shows %s', (_, fields, text) => {
  const { container } = renderInKit(<Figure value={record(fields)} />);
  expect(container.querySelector('span')?.textContent).toBe(text);
});

test('an amount in a table tells its status; a missing one is no zero', () => {
  const { container } = renderInKit(
    <>
      <MoneyCell minor={-150000} status="tahmini" />
      <MoneyCell minor={0} status="eksik" />
      <MoneyCell amount={null} />
    </>,
  );
  expect([...container.children].slice(0, 3).map((cell) => cell.textContent)).toEqual([
    '~−1.500,00 ₺',
    'Bilgi bekleniyor',
    '—',
  ]);
});

test('opening the sources of a key figure leaves its card alone', async () => {
  const open = vi.fn();
  const sources = [{ kind: 'mizan', id: '100', label: '100 Kasa' }];
  // Several companies may lack the same.
  const missing = ['Limit raporu', 'Limit raporu'];
  renderInKit(<KpiCard title="Kasa" value={record({ sources, missing })} onClick={open} />);
  await userEvent.click(screen.getByRole('button', { name: '12,00 ₺' }));
  await screen.findByText('100 Kasa');
  expect(screen.getAllByText('Limit raporu')).toHaveLength(1);
  expect(open).not.toHaveBeenCalled();
});

test('a band scale draws a quarter of its span beyond the thresholds and keeps the marker in sight', () => {
  const segments = [
    { band: 'zayif', to: 1 },
    { band: 'kabul', from: 1, to: 2 },
    { band: 'iyi', from: 2 },
  ] as const;
  const domain = scaleDomain(thresholdsOf(segments));
  expect(domain).toEqual({ start: 0.75, end: 2.25 });
  expect(scaleDomain([5])).toEqual({ start: 4.75, end: 5.25 });
  expect(markerPosition(positionOf(10, domain))).toBe(98);

  renderInKit(<BandScale value="2" segments={segments} thresholdSource="genel" />);
  expect(screen.getByText(/^Değer:/).textContent).toBe('Değer: 2,00 · ✓ İyi');
});

test.each([
  ['2026-02', 28, 6],
  ['2028-02', 29, 1],
  ['2026-06', 30, 0],
])('the month %s has %i days after %i empty cells', (month, length, emptyCells) => {
  const { days, ...rest } = monthDays(month);
  expect([days.length, days.at(-1), rest.emptyCells]).toEqual([length, `${month}-${length}`, emptyCells]);
});
