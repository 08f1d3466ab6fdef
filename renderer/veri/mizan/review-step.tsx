/*
 * Puts the parts of the review under each other: period and unit, the column of a spread template,
 * the questions, what was read, and the first lines. It holds no state; changes go through the
 * upload object, which may read the file again and so replace the session shown here.
 */
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { formatMoney } from '#shared/text/display.ts';
import { ReadFile } from './file-step.tsx';
import { PlaceFields } from './place-fields.tsx';
import { ReadColumns } from './read-columns.tsx';
import { ReadingQuestions } from './reading-questions.tsx';
import type { TrialBalanceUpload } from './use-trial-balance-upload.ts';

interface Props {
  upload: TrialBalanceUpload;
  /**
   * Called to leave for the preview; the wizard makes the draft before it changes the step.
   */
  onCorrect(): void;
}

/** All that there is to look at before the analysis: the period, the unit of the amounts, the checks and the first lines. */
export function ReviewStep({ upload, onCorrect }: Props) {
  // Picking another spread column may also move the period: setSelection proposes one anew from
  // the year and the last day of that column.
  const { session, selection, setSelection } = upload;
  // Empty without a session or preview lines, and then the button to correct them is gone as well.
  const lines = session?.previewLines ?? [];
  return (
    <div className="grid gap-5">
      <PlaceFields upload={upload} />
      {session?.kind === 'spread' && (
        <SelectField
          label="Okunacak dönem sütunu"
          required
          value={selection.spreadColumn ?? ''}
          options={session.spreadPeriods.map(({ column, label, filledCount }) => ({
            value: column,
            label: `${label} (${filledCount} dolu satır)`,
          }))}
          onChange={(spreadColumn) => void setSelection({ ...selection, spreadColumn })}
        />
      )}
      <ReadingQuestions upload={upload} />
      {session && <ReadFile session={session} />}
      {session && <ReadColumns session={session} />}
      {lines.length > 0 && (
        <div className="grid justify-items-end gap-2 *:last:w-full">
          <Button variant="outline" size="sm" disabled={upload.busy !== null} onClick={onCorrect}>
            Satırları düzelt
          </Button>
          <PlainTable
            caption="Dosyanın ilk satırları"
            headers={['Hesap kodu', 'Hesap adı', 'Borç bakiyesi', 'Alacak bakiyesi']}
            className="max-h-72 overflow-y-auto [&_th:nth-child(n+3)]:text-right"
          >
            {lines.map(({ rowNo, accountCode, accountName, debitBalance, creditBalance }) => (
              <tr key={rowNo}>
                <td className="font-mono">{accountCode}</td>
                <td>{accountName}</td>
                <td className="whitespace-nowrap text-right tabular-nums">{formatMoney(debitBalance)}</td>
                <td className="whitespace-nowrap text-right tabular-nums">{formatMoney(creditBalance)}</td>
              </tr>
            ))}
          </PlainTable>
        </div>
      )}
    </div>
  );
}
