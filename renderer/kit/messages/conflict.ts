import { ZvError } from '#shared/errors/zv-error.ts';

export const isConflict = (error: unknown): error is ZvError =>
  error instanceof ZvError && error.code === 'SURUM_CAKISMASI';

/** The record as it stands now, which a version conflict brings along. */
export function conflictCurrent(error: unknown): Record<string, unknown> | null {
  if (!isConflict(error)) return null;
  const { details } = error;
  if (typeof details !== 'object' || details === null || !('current' in details)) return null;
  const { current } = details;
  return typeof current === 'object' && current !== null ? { ...current } : null;
}
