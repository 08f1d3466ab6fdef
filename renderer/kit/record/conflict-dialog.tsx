/*
 * Shows a save that was refused because the record had changed, field by field, with the user's
 * value beside the current one. conflictRows turns both versions into display texts and marks the
 * rows that differ; ConflictDialog draws them as a table. Nothing is merged here: the user either
 * closes the dialog or has the record loaded again.
 */
import { classes } from '../classes.ts';
import { Button } from '../primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../primitives/dialog.tsx';

export type FieldValueMap = Readonly<Record<string, unknown>>;
export type FieldLabels = Readonly<Record<string, string>>;

export interface ConflictRow {
  key: string;
  label: string;
  mine: string;
  theirs: string;
  /**
   * Compares the displayed texts, not the raw values: null against an empty string is no change,
   * nor is the number 5 against the text "5".
   */
  changed: boolean;
}

/**
 * Gives each value a readable text: ['a', null, true] becomes "a, —, Evet", and an empty list a
 * dash. The order of the checks matters, since null and arrays are objects to typeof and would
 * otherwise end up as JSON. Zero and false are real values and don't become a dash.
 */
function displayText(value: unknown): string {
  if (value === null || value === undefined || value === '') return '—';
  if (typeof value === 'boolean') return value ? 'Evet' : 'Hayır';
  if (Array.isArray(value)) return value.map(displayText).join(', ') || '—';
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

export function conflictRows(
  labels: FieldLabels,
  attempted: FieldValueMap,
  current: FieldValueMap | null,
): ConflictRow[] {
  // The labels decide which fields appear and in what order; a field without a label is left out
  // even if it differs. When current is null, every value on that side reads as a dash.
  return Object.entries(labels).map(([key, label]) => {
    const mine = displayText(attempted[key]);
    const theirs = displayText(current?.[key]);
    return { key, label, mine, theirs, changed: mine !== theirs };
  });
}

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  attempted: FieldValueMap;
  /**
   * Null when there is no current version to set against the attempt.
   */
  current: FieldValueMap | null;
  labels: FieldLabels;
  onReload(): void;
}

/** Sets what the user wanted to save beside what another session has saved meanwhile. */
export function ConflictDialog({ open, onOpenChange, attempted, current, labels, onReload }: Props) {
  // Closing doesn't wait for the reload, and a plain close leaves the reload out.
  const reload = () => {
    onReload();
    onOpenChange(false);
  };
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-2xl grid-rows-[auto_minmax(0,1fr)_auto] overflow-hidden">
        <DialogHeader>
          <DialogTitle>Kayıt başka bir oturumda değişti</DialogTitle>
          <DialogDescription>
            Siz düzenlerken bu kayıt güncellendi. Değişikliğiniz kaydedilmedi. Güncel hâli inceleyip yeniden
            düzenleyebilirsiniz.
          </DialogDescription>
        </DialogHeader>
        <div className="overflow-y-auto rounded-md border">
          <table className="w-full text-sm">
            <thead className="sticky top-0 bg-sunken text-left text-muted">
              <tr>
                {['Alan', 'Sizin değeriniz', 'Güncel değer'].map((heading) => (
                  <th key={heading} scope="col" className="px-3 py-2 font-medium">
                    {heading}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {conflictRows(labels, attempted, current).map((row) => (
                <tr
                  key={row.key}
                  data-degisti={row.changed || undefined}
                  className={classes('border-t align-top', row.changed && 'bg-warning-soft')}
                >
                  <th scope="row" className="px-3 py-2 text-left font-medium">
                    {row.label}
                  </th>
                  <td className="break-words px-3 py-2">{row.mine}</td>
                  <td className="break-words px-3 py-2">{row.theirs}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
        <DialogFooter>
          <Button variant="outline" onClick={() => onOpenChange(false)}>
            Kapat
          </Button>
          <Button onClick={reload}>Yenile</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
