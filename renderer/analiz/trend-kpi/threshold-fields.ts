/*
 * Builds the threshold inputs of the KPI form, one for each unit under the same key, and shows the
 * one that matches the selected ratio.
 */
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { unitHint } from '#shared/oran/advanced/metric-input.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { capitalized } from '#shared/text/folding.ts';

/** One field for each unit, so that the hint fits the chosen ratio. */
export const thresholdFields = (ratioKey: string) =>
  ['kat', '%', 'gün', 'TL'].map((unit) => ({
    key: 'threshold',
    label: 'Eşik',
    kind: 'text' as const,
    required: true,
    hint: capitalized(unitHint(unit)),
    // A ratio whose unit is outside the four listed would match none and leave the form without a
    // threshold field.
    visibleWhen: (values: RecordFormValues) => unitOfRatio(values[ratioKey]) === unit,
  }));

/**
 * An unknown or missing code counts as 'kat', so a field is visible before a ratio is chosen.
 */
export const unitOfRatio = (code: unknown): string => findRatioDefinition(String(code))?.unit ?? 'kat';
