/*
 * Shows a notice with a list of answers for each question in asked, which keeps the answered ones,
 * so that an answer can still be changed. Choosing one calls answer, which reads the file again
 * and drops the answers given to later questions.
 */
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import type { TrialBalanceUpload } from './use-trial-balance-upload.ts';

const LABELS: Readonly<Record<string, string>> = {
  sayfa: 'Okunacak sayfa',
  sutun: 'Okunacak sütun',
  tekrar: 'Tekrar eden satırlar',
  toplam: 'Dosyanın toplamı',
};

/** What the figures of the file leave open: no draft comes of it before the user has told. */
export function ReadingQuestions({ upload }: { upload: TrialBalanceUpload }) {
  const { asked, selection, answer, busy } = upload;
  return asked.map(({ key, text, options }) => {
    // Missing until the user has chosen; the notice warns for that long.
    const given = selection.answers[key];
    return (
      <Notice key={key} tone={given ? 'info' : 'warning'}>
        <div className="grid gap-2">
          <p>{text}</p>
          <SelectField
            label={LABELS[key] ?? 'Cevabınız'}
            required
            value={given ?? ''}
            emptyLabel="Seçin"
            options={options}
            disabled={busy !== null}
            onChange={(value) => void answer(key, value)}
          />
        </div>
      </Notice>
    );
  });
}
