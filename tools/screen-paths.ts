import { ROUTES } from '#renderer/app/routes/registry.ts';

/** The address of every screen that can be opened without a record's id. */
export const screenPaths = (): string[] =>
  ROUTES.map(({ path }) => path).filter((path) => !path.includes('$'));
