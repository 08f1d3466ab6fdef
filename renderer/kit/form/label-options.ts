export { labelOptions } from '#shared/text/options.ts';

/** Which of the codes a select list holds; none for its empty choice. */
export const chosenOf = <Code>(codes: readonly Code[], value: unknown): Code | null =>
  codes.find((code) => code === value) ?? null;
