/*
 * Lets the user type the shocks of each scenario and the foreign currency position, and hands them
 * on only when the calculate button is pressed. The entries stay as raw text in kept state under
 * keys that hold the run id. On each render submissionOf turns them into a submission or an error
 * sentence, and that one value serves both the button and the notice about outdated results. The
 * parent owns the last calculated submission and returns it through calculated, which closes the
 * loop once onSubmit has run.
 */
import { XIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { CellInput, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { ZvError } from '#shared/errors/zv-error.ts';
import { STRESS_SHOCK_KEYS, STRESS_SHOCK_LABELS } from '#shared/oran/stres/shocks.ts';
import { PRESET_ROWS, type ScenarioRow, type StressSubmission, submissionOf } from './scenario-rows.ts';

/**
 * Must have an entry for each unit that STRESS_SHOCK_LABELS uses, because the column headers index
 * it directly.
 */
const UNIT_SUFFIX = { yuzde: '%', puan: 'puan', baz_puan: 'bp', gun: 'gün' } as const;
/**
 * Enforced here only by disabling the add button; submissionOf does not count the rows.
 */
const MOST_SCENARIOS = 20;
/** The code of a row that the user added begins so. */
const ADDED = 'OZEL_';

interface Props {
  runId: string;
  /** What the results below were asked with. */
  calculated: StressSubmission;
  onSubmit(submission: StressSubmission): void;
}

/** A position in foreign currency is that of one balance sheet, so each run has entries of its own. */
export function ScenarioEditor({ runId, calculated, onSubmit }: Props) {
  const [rows, setRows] = useKeptEntries(`analiz.stres-senaryolari.${runId}`, PRESET_ROWS);
  const [fxAmount, setFxAmount] = useKeptEntries(`analiz.stres-doviz.${runId}`, '');
  const [fxSource, setFxSource] = useKeptEntries(`analiz.stres-doviz-kaynagi.${runId}`, '');
  // Finds the row by identity, so it must be given an object from the current rows; a copy would
  // match nothing and the edit would be lost. The merge is shallow: a change to one cell has to
  // pass the whole cells object, as the shock inputs do by spreading row.cells first.
  const change = (row: ScenarioRow, changed: Partial<ScenarioRow>) =>
    setRows(rows.map((one) => (one === row ? { ...row, ...changed } : one)));
  const add = () => {
    // Codes without a number after the prefix, such as those of presets, become NaN and count as
    // 0. Taking the maximum with the row count and adding one gives a code that no added row
    // holds. With four presets and nothing added it is OZEL_5; if OZEL_5 is then removed while
    // OZEL_6 stays, the next is max(5, 6) + 1, so OZEL_7. Codes serve as React keys, so a repeated
    // one would mix up rows.
    const taken = rows.map(({ code }) => Number(code.replace(ADDED, '')) || 0);
    const no = Math.max(rows.length, ...taken) + 1;
    setRows([...rows, { code: `${ADDED}${no}`, name: `Senaryo ${no}`, cells: {} }]);
  };
  // Compared with calculated as JSON below, so a difference that submissionOf trims away, such as
  // a space after a name, does not count as a change. An error sentence never equals a submission,
  // so the notice also shows while the entries are invalid.
  const submission = submissionOf({ rows, fxAmount, fxSource });
  const calculate = () => {
    // A string is the sentence that says what to correct. It goes to a toast and the last
    // calculated submission stays in force.
    if (typeof submission === 'string') notifyError(new ZvError('DOGRULAMA', submission));
    else onSubmit(submission);
  };
  // Going back to the defaults replaces the rows only; the currency amount and its source stay as
  // typed. The remove button is tied to the code prefix, so presets can be renamed or emptied but
  // not deleted.
  return (
    <Card
      title="Senaryolar ve şok büyüklükleri"
      description="Her hücreye şokun büyüklüğünü yazın; boş hücre o şokun uygulanmadığı anlamına gelir. Düşüş ve daralma için eksi yazın."
      actions={
        <>
          <Button variant="outline" size="sm" disabled={rows.length >= MOST_SCENARIOS} onClick={add}>
            Senaryo ekle
          </Button>
          <Button variant="outline" size="sm" onClick={() => setRows(PRESET_ROWS)}>
            Varsayılanlara dön
          </Button>
        </>
      }
    >
      <table className="w-full table-fixed text-sm [&_td]:p-0.5">
        <caption className="sr-only">Stres senaryoları</caption>
        <thead className="text-muted text-xs [&_th]:px-1 [&_th]:pb-1 [&_th]:font-medium">
          <tr>
            <th scope="col" className="w-1/4 text-left">
              Senaryo
            </th>
            {STRESS_SHOCK_KEYS.map((key) => {
              const { label, hint, unit } = STRESS_SHOCK_LABELS[key];
              return (
                <th key={key} scope="col" title={hint} className="text-right">
                  {label} ({UNIT_SUFFIX[unit]})
                </th>
              );
            })}
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            <tr key={row.code}>
              <td>
                <div className="flex items-center gap-1">
                  <CellInput
                    label="Senaryo adı"
                    maxLength={80}
                    value={row.name}
                    onChange={(name) => change(row, { name })}
                  />
                  {row.code.startsWith(ADDED) && (
                    <Button
                      variant="ghost"
                      size="icon-sm"
                      aria-label={`${row.name} satırını kaldır`}
                      onClick={() => setRows(rows.filter((one) => one !== row))}
                    >
                      <XIcon />
                    </Button>
                  )}
                </div>
              </td>
              {STRESS_SHOCK_KEYS.map((key) => (
                <td key={key}>
                  <CellInput
                    numeric
                    label={`${row.name}: ${STRESS_SHOCK_LABELS[key].label}`}
                    value={row.cells[key] ?? ''}
                    onChange={(text) => change(row, { cells: { ...row.cells, [key]: text } })}
                  />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      <div className="mt-3 grid grid-cols-[1fr_1fr_auto] items-end gap-3">
        <TextField
          numeric
          label="Net yabancı para pozisyonu (TL; borç fazlası eksi)"
          value={fxAmount}
          onChange={setFxAmount}
        />
        <TextField label="Pozisyonun kaynağı" maxLength={200} value={fxSource} onChange={setFxSource} />
        <Button onClick={calculate}>Hesapla</Button>
      </div>
      {JSON.stringify(submission) !== JSON.stringify(calculated) && (
        <Notice tone="warning">
          Girdiler değişti; aşağıdaki sonuçlar önceki girdilere aittir. Yeniden hesaplayın.
        </Notice>
      )}
    </Card>
  );
}
