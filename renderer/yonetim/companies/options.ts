import type { Option } from '#kit/form/option-select.tsx';

/** The choices of a select list, in the order of their codes. */
export const optionsOf = <Code extends string>(
  codes: readonly Code[],
  labels: Readonly<Record<Code, string>>,
): Option[] => codes.map((value) => ({ value, label: labels[value] }));
