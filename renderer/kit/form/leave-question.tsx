import { ConfirmDialog } from '../record/alert-dialog.tsx';
import { useQuestion } from './open-forms.ts';

/** Stands once in the window and asks before typed entries are lost, whichever way the user leaves them. */
export function LeaveQuestion() {
  const question = useQuestion();
  return (
    <ConfirmDialog
      open={question !== null}
      onOpenChange={() => question?.answer(false)}
      title="Kaydedilmemiş değişiklikler var"
      description={question?.text}
      confirmLabel="Değişiklikleri bırak"
      destructive
      onConfirm={() => question?.answer(true)}
    />
  );
}
