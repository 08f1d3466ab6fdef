import { ZvError } from '#shared/errors/zv-error.ts';
import { isConflict } from '../messages/conflict.ts';
import { notifyError } from '../messages/toasts.ts';

/**
 * Shows why an action on a record failed. True when its dialog should close: the record it was about has
 * changed or gone, so the screen is read anew and the user decides again.
 */
export function handleActionError(error: unknown, reload: () => unknown): boolean {
  notifyError(error);
  const outdated = isConflict(error) || (error instanceof ZvError && error.code === 'BULUNAMADI');
  if (outdated) reload();
  return outdated;
}
