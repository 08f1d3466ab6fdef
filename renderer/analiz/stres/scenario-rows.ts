// The scenarios as they are typed, and as they are sent.

import type { OperationInput } from '#shared/contracts/registry.ts';
import { D, roundTo } from '#shared/money/decimal.ts';
import { normalizeNumber, toStoredValue } from '#shared/oran/advanced/metric-input.ts';
import { FX_SOURCE_MIN, FX_SOURCE_RULE } from '#shared/oran/stres/labels.ts';
import {
  type ShockKey,
  STRESS_SHOCK_KEYS,
  STRESS_SHOCK_LABELS,
  STRESS_TEST_PRESETS,
} from '#shared/oran/stres/shocks.ts';

export interface ScenarioRow {
  code: string;
  name: string;
  /**
   * Text exactly as typed, in the unit on screen; a missing key and a blank cell mean the same.
   */
  cells: Readonly<Partial<Record<ShockKey, string>>>;
}

export interface StressDraft {
  rows: readonly ScenarioRow[];
  fxAmount: string;
  fxSource: string;
}

export type StressSubmission = Omit<OperationInput<'analizGelismis.stres'>, 'runId'>;

/**
 * How many screen units make one stored unit: 2,5 percent is stored as 0.025, while days are
 * stored as typed.
 */
const SCALES = { gun: 1, baz_puan: 10_000, yuzde: 100, puan: 100 } as const;
const scaleOf = (key: ShockKey) => SCALES[STRESS_SHOCK_LABELS[key].unit];
const SHOWN_PLACES = 4;
const STORED_PLACES = 8;

/**
 * The reverse of the division in submissionOf, with a decimal comma: a percent shock stored as
 * -0.025 becomes -2,5.
 */
const toScreen = (key: ShockKey, stored: string | undefined) =>
  stored
    ? roundTo(D(stored).times(scaleOf(key)), SHOWN_PLACES)
        .toFixed()
        .replace('.', ',')
    : '';

export const PRESET_ROWS: readonly ScenarioRow[] = STRESS_TEST_PRESETS.value.map(({ code, name, shock }) => ({
  code,
  name,
  cells: Object.fromEntries(STRESS_SHOCK_KEYS.map((key) => [key, toScreen(key, shock[key])])),
}));

const cellOf = ({ cells }: ScenarioRow, key: ShockKey) => cells[key]?.trim() ?? '';
/**
 * Keys are walked in a fixed order and texts trimmed, so cell order and stray spaces do not count
 * as edits. The text itself is compared, so -10,0 differs from -10.
 */
const fingerprint = (rows: readonly ScenarioRow[]) =>
  JSON.stringify(
    rows.map((row) => [row.code, row.name.trim(), STRESS_SHOCK_KEYS.map((key) => cellOf(row, key))]),
  );

/** What to ask for, or the sentence that says what to correct. The presets are asked for by leaving the scenarios out. */
export function submissionOf({ rows, fxAmount, fxSource }: StressDraft): StressSubmission | string {
  const scenarios = [];
  for (const row of rows) {
    const shock: Partial<Record<ShockKey, string>> = {};
    // Blank cells are dropped, but a typed 0 is a non-empty string and goes on as a shock.
    for (const key of STRESS_SHOCK_KEYS.filter((known) => cellOf(row, known))) {
      const number = normalizeNumber(cellOf(row, key));
      if (!number) return 'Şok büyüklükleri sayı olmalıdır (ör. −10 veya 2,5).';
      shock[key] = roundTo(D(number).div(scaleOf(key)), STORED_PLACES).toFixed();
    }
    if (!row.name.trim()) return 'Her senaryoya bir ad verin.';
    scenarios.push({ code: row.code, name: row.name.trim(), shock });
  }
  // One edited row sends the whole list, since the scenarios sent take the place of the presets.
  const edited = fingerprint(rows) === fingerprint(PRESET_ROWS) ? {} : { scenarios };
  // Without an amount the source is ignored, even when it is filled in.
  if (!fxAmount.trim()) return edited;
  const amount = toStoredValue('TL', fxAmount);
  if (!amount) return 'Net yabancı para pozisyonu sayı olmalıdır (borç fazlası için eksi yazın).';
  const source = fxSource.trim();
  return source.length < FX_SOURCE_MIN ? FX_SOURCE_RULE : { ...edited, fxPosition: { amount, source } };
}
