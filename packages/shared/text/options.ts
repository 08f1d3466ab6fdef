/** A table of labels as the choices of a field or a report's parameter, in the table's order. */
export const labelOptions = (labels: Readonly<Record<string, string>>): { value: string; label: string }[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));
