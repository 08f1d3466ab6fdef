import type { Option } from '#kit/form/option-select.tsx';
import { periodLabel } from '#shared/tesvik/yatirim/katki/periods.ts';

/** A use may be entered late. */
const YEARS_BACK = 5;

/** The periods that the ledger offers: the newest year first, in each the year itself after its quarters. */
export const periodOptions = (today = new Date()): Option[] =>
  Array.from({ length: YEARS_BACK + 1 }, (_, index) => today.getFullYear() - index).flatMap((year) =>
    [`${year}-Q1`, `${year}-Q2`, `${year}-Q3`, `${year}-Q4`, String(year)].map((value) => ({
      value,
      label: periodLabel(value),
    })),
  );
