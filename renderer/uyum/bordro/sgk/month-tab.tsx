/*
 * Lets the user type wages, premium days and reported earnings for a month, evaluate them and save
 * them. The grid is derived on each render from the draft and the saved items; edits go up through
 * `onDraft` and come back as a new draft. Evaluating stores the input as `asked`, which drives the
 * query, so the result on display keeps its own input while typing goes on. Saving evaluates first
 * and then sends the same input.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { withPastedCells } from '#kit/fields/cell-paste.ts';
import { CellInput, TextField } from '#kit/fields/controlled-fields.tsx';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { NoteList } from '#kit/form/note-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { SgkMonthInput, SgkUsageItem } from '#shared/contracts/bordro/sgk-aylik.ts';
import type { SgkEmployee } from '#shared/contracts/bordro/sgk-kayitlar.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { gridProblems, useGridPage } from '../cerceve/grid.tsx';
import { EditButton } from './labels.tsx';
import { type MonthDraft, type MonthTexts, monthForm, readMonth } from './month-draft.ts';
import { MonthResult } from './month-result.tsx';

/**
 * Sets the order of the columns and of the fields handed to the paste helper. The names must match
 * the keys of `MonthTexts` and the error keys `readMonth` writes.
 */
const CELLS = [
  ['wage', 'Tam ay brüt ücreti'],
  ['days', 'Prim günü'],
  ['realized', 'Bildirilen kazanç'],
] as const;

interface Props {
  workplaceId: string;
  period: string;
  /** All of them: one run shares out the workplace's quota. */
  employees: readonly SgkEmployee[];
  saved: readonly SgkUsageItem[];
  draft: MonthDraft;
  /**
   * The parent merges the patch one level deep, so a patch with `rows` must carry the rows already
   * in the draft, not just the changed one.
   */
  onDraft(patch: Partial<MonthDraft>): void;
}

export function MonthTab({ workplaceId, period, employees, saved, draft, onDraft }: Props) {
  const form = monthForm(draft, employees, saved);
  const read = readMonth(form);
  // Built on each render, even from texts that don't convert; `evaluate` is what keeps such input
  // from being asked or saved.
  const input: SgkMonthInput = { workplaceId, period, ...read.input };
  const valid = !Object.keys(read.errors).length;
  // Errors as of the last press of a button. Typing neither marks a field nor clears its mark
  // until the next evaluation, whereas `valid` follows the current texts.
  const [errors, setErrors] = useState<FieldErrorMap>({});
  // Only the rows of one page are drawn; reading, pasting and the list of problems work on
  // `form.rows`, with every employee.
  const { shown, pager } = useGridPage(form.rows);
  // Spreads a pasted block from the cell that took it and returns the texts by employee id. The
  // starting index is looked up in the full list, because a position on the visible page would
  // point to the wrong employee on later pages. Rows for which the helper returns nothing are left
  // out and so stay out of the draft.
  const pasted = (cells: string[][], id: string, field: keyof MonthTexts) => {
    const texts = withPastedCells(
      form.rows.map((row) => row.texts),
      cells,
      { fields: CELLS.map(([key]) => key), index: form.rows.findIndex((row) => row.id === id), field },
    );
    return Object.fromEntries(form.rows.flatMap((row, at) => (texts[at] ? [[row.id, texts[at]]] : [])));
  };
  // Compared below with the current input as JSON text. Any typed change, and also an added or
  // removed employee, makes the two differ and brings up the notice that the result is old.
  const { asked } = draft;
  // Until something is asked the query is disabled; the empty rows merely fill the argument.
  const result = useApiQuery('sgkTesvik.degerlendir', asked ?? { workplaceId, period, rows: [] }, {
    enabled: asked !== undefined,
  });
  const save = useApiMutation('sgkTesvik.aylikKaydet', {
    onError: notifyError,
    // `rows` is what was sent, the counts what was stored. With 10 rows sent, 6 added and 3
    // updated, the second message reports 1 employee left out.
    onSuccess({ saved: added, updated }, { rows }) {
      if (added + updated)
        notifySuccess(`Aylık değerlendirme kaydedildi: ${added} yeni, ${updated} güncellenen kayıt.`);
      const left = rows.length - added - updated;
      if (left)
        notifyInfo(`${left} çalışan değerlendirilemediği için kaydedilmedi; nedeni sonuç tablosunda yazılı.`);
    },
  });
  // Invalid input leaves the previous `asked`, and with it the previous result, in place. The
  // returned boolean stops the save button before it calls `mutate`.
  function evaluate(): boolean {
    setErrors(read.errors);
    if (valid) onDraft({ asked: input });
    return valid;
  }
  // Stands below the hooks, which have to run in the same order on each render.
  if (!employees.length)
    return <EmptyState title="Çalışan yok" description="Önce Çalışanlar sekmesinde çalışanları ekleyin." />;

  // Covers employees on other pages too, whose marked cells can't be seen. Days messages already
  // name the employee, so only the other fields get the label and column header in front.
  const problems = form.rows.flatMap(({ id, label }) =>
    CELLS.flatMap(([field, header]) => {
      const error = errors[`${id}.${field}`];
      return error ? [field === 'days' ? error : `${label}, ${header}: ${error}`] : [];
    }),
  );
  return (
    <div className="grid grid-cols-1 gap-4">
      <Card
        title={`${formatMonth(period)} ücretleri`}
        description="Prim günü boşsa ay içinde işe giren ya da ayrılanın çalıştığı günler, ötekilerde tam ay sayılır. Bildirilen kazanç boşsa ücretten hesaplanır."
        className="grid-cols-1"
      >
        <TextField
          numeric
          label="İşyerindeki sigortalı sayısı"
          hint="İlave istihdam kontenjanı için."
          className="w-56"
          value={form.insured}
          error={errors.insured}
          onChange={(insured) => onDraft({ insured })}
        />
        <PlainTable
          caption="Çalışanların ücretleri"
          headers={['Çalışan', ...CELLS.map(([, header]) => header)]}
          className="[&_td]:p-1!"
        >
          {shown.map(({ id, label, texts }) => (
            <tr key={id}>
              <th scope="row">{label}</th>
              {CELLS.map(([field, header]) => (
                <td key={field} className={field === 'days' ? 'w-24' : 'w-40'}>
                  <CellInput
                    numeric
                    label={`${label}: ${header}`}
                    value={texts[field]}
                    error={errors[`${id}.${field}`]}
                    onChange={(text) =>
                      onDraft({ rows: { ...draft.rows, [id]: { ...texts, [field]: text } } })
                    }
                    onCells={(cells) => onDraft({ rows: { ...draft.rows, ...pasted(cells, id, field) } })}
                  />
                </td>
              ))}
            </tr>
          ))}
        </PlainTable>
        <NoteList tone="danger" notes={gridProblems(problems)} />
        <div className="flex flex-wrap items-center gap-2">
          <Button disabled={result.isFetching} onClick={evaluate}>
            Değerlendir
          </Button>
          <EditButton
            variant="outline"
            disabled={save.isPending}
            onClick={() => evaluate() && save.mutate(input)}
          >
            Ayı kaydet
          </EditButton>
          <div className="ml-auto">{pager}</div>
        </div>
      </Card>
      <QueryErrorNotice error={result.error} what="Değerlendirme" onRetry={result.refetch} />
      {result.data && (!valid || JSON.stringify(asked) !== JSON.stringify(input)) && (
        <Notice tone="warning">
          Girdiler değişti; aşağıdaki sonuç önceki girdilere aittir. Yeniden değerlendirin.
        </Notice>
      )}
      {result.data && <MonthResult {...result.data} />}
    </div>
  );
}
