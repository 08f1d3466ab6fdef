import { type ReactNode, useState } from 'react';
import { ConfirmDialog } from '#kit/record/alert-dialog.tsx';

export const TEMPORARY_DATA_LOST =
  'Geçici şirkete yüklediğiniz veriler ve yaptığınız analizler silinir; geri getirilemez.';

/** The dialog before the temporary company is left, and the step that opens it and waits for the answer. */
export function useLeaveQuestion(): [question: ReactNode, ask: () => Promise<boolean>] {
  const [answer, setAnswer] = useState<((leave: boolean) => void) | null>(null);
  const ask = () => new Promise<boolean>((resolve) => setAnswer(() => resolve));
  const close = (leave: boolean) => {
    answer?.(leave);
    setAnswer(null);
  };
  const question = (
    <ConfirmDialog
      open={answer !== null}
      onOpenChange={() => close(false)}
      title="Geçici şirketten ayrılıyorsunuz"
      description={TEMPORARY_DATA_LOST}
      confirmLabel="Devam et ve sil"
      destructive
      onConfirm={() => close(true)}
    />
  );
  return [question, ask];
}
