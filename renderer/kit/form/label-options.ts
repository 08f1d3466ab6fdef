import type { Option } from './option-select.tsx';

/** The choices of a select list, in the order of their table of labels. */
export const labelOptions = (labels: Readonly<Record<string, string>>): Option[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

/** Which of the codes a select list holds; none for its empty choice. */
export const chosenOf = <Code>(codes: readonly Code[], value: unknown): Code | null =>
  codes.find((code) => code === value) ?? null;
