/*
 * Feeds small sets of machines to evaluateMachineLines and checks two things of the result: the
 * overall state and the total VAT that would be claimed from the buyer. The rows vary one base
 * machine by its sale date, kind, exemption or price, and set the day on which they are judged.
 */
import { expect, test } from 'vitest';
import { D } from '../../../money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '../../../parametre/seeds/index.ts';
import { evaluateMachineLines, type MachineLine } from './watch.ts';

const machine: MachineLine = {
  id: 'a',
  label: 'Freze',
  kind: 'yeni',
  amount: D(1_000_000),
  purchaseDate: '2024-05-10',
};
/**
 * The event is spread last, so `rest` can change the machine but not the sale itself.
 */
const sold = (eventDate: string, rest: Partial<MachineLine> = {}): MachineLine => ({
  ...machine,
  ...rest,
  eventKind: 'satis',
  eventDate,
});
const watch = (lines: readonly MachineLine[], today = '2026-06-01') =>
  evaluateMachineLines(lines, DEFAULT_LEGAL_PARAMETERS, today);

// The last two columns are the overall state and the exposure as text, with null for a sum that
// can't be known. A delivery in 2024 with three years to hold ends on 2027-12-31: a sale on that
// day is a breach, one on 2028-01-01 isn't.
test.each<[string, readonly MachineLine[], string, string, string | null]>([
  ['sold in the year of its delivery', [sold('2024-12-01')], '2026-06-01', 'ihlal', '200000'],
  ['sold at its run’s rate', [sold('2027-12-31', { rate: 'indirimli10' })], '2026-06-01', 'ihlal', '100000'],
  ['sold after the window', [sold('2028-01-01')], '2028-01-02', 'tamamlandi', '0'],
  ['on the window’s last day', [machine], '2027-12-31', 'izleniyor', '0'],
  [
    'used, or a part',
    [sold('2025-01-01', { kind: 'kullanilmis' }), { ...machine, kind: 'aksam' }],
    '2026-06-01',
    'izleme_yok',
    '0',
  ],
  ['under a certificate, years later', [{ ...machine, exemption: 'd13' }], '2034-06-01', 'izleniyor', '0'],
  [
    'under a certificate and sold years later',
    [sold('2033-01-01', { exemption: 'd13' })],
    '2034-06-01',
    'ihlal',
    '200000',
  ],
  ['bought with VAT', [sold('2025-01-01', { taxed: true })], '2026-06-01', 'izleme_yok', '0'],
  [
    'sold at an unknown price beside another',
    [sold('2025-01-01'), sold('2025-01-01', { amount: null })],
    '2026-06-01',
    'ihlal',
    null,
  ],
  [
    'without a window beside a sold one',
    [{ ...machine, purchaseDate: '2022-05-10' }, sold('2025-01-01')],
    '2026-06-01',
    'ihlal',
    '200000',
  ],
  [
    'without a window',
    [sold('2023-01-01', { purchaseDate: '2022-05-10' }), machine],
    '2026-06-01',
    'hesaplanamadi',
    '0',
  ],
])('a machine %s', (_what, lines, today, overall, exposure) => {
  const result = watch(lines, today);
  expect(result.overall).toBe(overall);
  expect(result.totalExposureVat.value?.toString() ?? null).toBe(exposure);
});
