import { toast } from 'sonner';
import { ZvError } from '#shared/errors/zv-error.ts';
import { afterSuccess } from '../../app/api/call.ts';
import { errorMessage } from './error-text.ts';

const SHORT_MS = 5_000;
const WITH_ACTION_MS = 8_000;

export interface ToastAction {
  label: string;
  run(): void;
}

/**
 * The failures that were told, and whether the window itself refused: the next success shows that put right. What went
 * wrong on the way, such as an e-mail that wasn't sent, is an `IC_HATA` and stays.
 */
const failures = new Map<string, { own: boolean }>();

function dismissFailures(which: (failure: { own: boolean }) => boolean): void {
  for (const [id, failure] of failures)
    if (which(failure)) {
      toast.dismiss(id);
      failures.delete(id);
    }
}

/** They are nobody else's business: the window takes them away with its user. */
export const forgetFailures = (): void => dismissFailures(() => true);

export function notifySuccess(message: string, action?: ToastAction): void {
  dismissFailures(({ own }) => own);
  toast.success(message, {
    // An equal message takes the place of the one that is shown.
    id: `tamam:${message}`,
    duration: action ? WITH_ACTION_MS : SHORT_MS,
    action: action && { label: action.label, onClick: action.run },
  });
}

export function notifyInfo(message: string): void {
  toast.info(message, { id: `bilgi:${message}`, duration: SHORT_MS });
}

/** Stays until the user closes it, or until the step that failed has succeeded: a failure must not pass unread. */
export function notifyError(error: unknown): void {
  const message = errorMessage(error);
  const id = `hata:${message}`;
  toast.error(message, { id, duration: Number.POSITIVE_INFINITY });
  const own =
    error instanceof ZvError && !afterSuccess(error, () => toast.dismiss(id)) && error.code !== 'IC_HATA';
  failures.set(id, { own });
}
