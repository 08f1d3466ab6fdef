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

/** What the window itself refused: the next success tells that it has been put right. */
const ownRefusals = new Set<string>();

export function notifySuccess(message: string, action?: ToastAction): void {
  for (const id of ownRefusals) toast.dismiss(id);
  ownRefusals.clear();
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
  if (error instanceof ZvError && !afterSuccess(error, () => toast.dismiss(id))) ownRefusals.add(id);
}
