/*
 * Checks in which wages staffCostIn finds the paid premiums where a new year has raised them.
 */
import { expect, test } from 'vitest';
import { costEntry } from '../payroll/testing/wage-costs.ts';
import { staffCostIn } from './staff-cost.ts';

test.each([
  ['net', 22_104_67, 28_075_50, []],
  ['cost', 30_881_53, 40_214_03, ['2025-12-31', '2026-01-31']],
])(
  'the premium that January pays is held against December’s %s wages, and not the new year’s',
  (_, december, january, whole) => {
    const wages = [
      ['2025-12-31', december],
      ['2026-01-31', january],
    ] as const;
    const listed = wages.map(([day, minor]) => ({
      ...costEntry(day, 'Ali Kaya', minor),
      expenseCategory: 'personel',
    }));
    // It is 35% of December's net wage, above the 31.4% allowed, though 27.7% of January's would
    // pass; of December's cost it is 25.2%.
    const premium = costEntry('2026-01-31', 'SGK PRİMİ', 7_776_96);
    expect(staffCostIn(listed, [premium]).map(({ entryDate }) => entryDate)).toEqual(whole);
  },
);
