import { toast } from 'sonner';
import { errorMessage } from './error-text.ts';

const SHORT_MS = 5_000;
const WITH_ACTION_MS = 8_000;

export interface ToastAction {
  label: string;
  run(): void;
}

export function notifySuccess(message: string, action?: ToastAction): void {
  toast.success(message, {
    duration: action ? WITH_ACTION_MS : SHORT_MS,
    action: action && { label: action.label, onClick: action.run },
  });
}

export function notifyInfo(message: string): void {
  toast.info(message, { duration: SHORT_MS });
}

/** Stays until the user closes it: a failure must not pass unread. */
export function notifyError(error: unknown): void {
  toast.error(errorMessage(error), { duration: Number.POSITIVE_INFINITY });
}
