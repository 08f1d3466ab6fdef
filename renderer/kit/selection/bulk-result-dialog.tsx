/*
 * Shows the outcome of a bulk action as one sentence with counts and two lists, the skipped
 * records first. The counts are taken from the outcome, while the lists come from splitting
 * `results` by `ok`. The dialog holds no state, so the parent closes it by setting `result` to
 * null in `onClose`.
 */
import type { BulkItemResult, BulkOutcome } from '#shared/contracts/sirket/archiving.ts';
import { formatInteger } from '#shared/text/display.ts';
import { Button } from '../primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../primitives/dialog.tsx';

interface Props {
  /** Open while there is one. */
  result: BulkOutcome | null;
  title: string;
  onClose(): void;
}

/** Tells which records a bulk action left as they were, and why. */
export function BulkResultDialog({ result, title, onClose }: Props) {
  if (!result) return null;
  const { requested, done, skipped, results } = result;
  // With 5 requested, 3 done and 2 skipped, the text counts all three and points to the reasons
  // below; with 0 skipped it says that none was.
  const rest = skipped ? 'Atlananlara dokunulmadı; nedenleri aşağıda yazılıdır.' : 'Atlanan kayıt yok.';
  // `open` is fixed because the dialog exists only while there is a result.
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>
            {`${formatInteger(requested)} kayıttan ${formatInteger(done)} tanesi işlendi, ${formatInteger(skipped)} tanesi atlandı. ${rest}`}
          </DialogDescription>
        </DialogHeader>
        <Results title="Atlananlar" items={results.filter(({ ok }) => !ok)} />
        <Results title="İşlenenler" items={results.filter(({ ok }) => ok)} />
        <DialogFooter>
          <Button onClick={onClose}>Tamam</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

function Results({ title, items }: { title: string; items: readonly BulkItemResult[] }) {
  // Leaves out the heading too when its list is empty.
  if (!items.length) return null;
  return (
    <section className="grid gap-2">
      <h3 className="font-semibold">{title}</h3>
      <ul className="grid list-disc gap-1 pl-5 text-sm">
        {items.map(({ id, message }) => (
          <li key={id}>{message}</li>
        ))}
      </ul>
    </section>
  );
}
