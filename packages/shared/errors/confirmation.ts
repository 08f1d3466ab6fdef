import { ZvError } from './zv-error.ts';

/** A refusal that only lasts until the user confirms what the message tells. */
export const confirmationError = (message: string, details: Record<string, unknown> = {}): ZvError =>
  new ZvError('DOGRULAMA', message, { ...details, requiresConfirmation: true });

export const asksForConfirmation = (error: unknown): error is ZvError =>
  error instanceof ZvError &&
  typeof error.details === 'object' &&
  error.details !== null &&
  'requiresConfirmation' in error.details &&
  error.details.requiresConfirmation === true;
