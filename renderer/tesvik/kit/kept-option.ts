import type { Option } from '#kit/form/option-select.tsx';

/** What the edited record names stays a choice, also when it has been archived since. */
export const withKept = (
  options: readonly Option[],
  value: string | null | undefined,
  label: string | null | undefined,
): Option[] =>
  value && !options.some((option) => option.value === value)
    ? [...options, { value, label: label ?? 'Arşivdeki kayıt' }]
    : [...options];
