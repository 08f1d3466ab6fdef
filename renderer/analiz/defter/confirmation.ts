import { ZvError } from '#shared/errors/zv-error.ts';

/** The main process refused only until the user confirms that document numbers may repeat. */
export const asksForConfirmation = (error: unknown): boolean =>
  error instanceof ZvError &&
  typeof error.details === 'object' &&
  error.details !== null &&
  'requiresConfirmation' in error.details &&
  error.details.requiresConfirmation === true;
