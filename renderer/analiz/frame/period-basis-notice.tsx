/*
 * Shows the period basis of a run as a notice that grows with what there is to say. A bare summary
 * stays a plain line; notes or a suggested rerun make it collapsible, and the rerun adds the
 * warning tone and a button to the runs screen.
 */
import { useNavigate } from '@tanstack/react-router';
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { Button } from '#kit/primitives/button.tsx';
import type { PeriodBasisView } from '#shared/analiz/period-basis.ts';

/** By which periods a run is measured, and what that leaves out. */
export function DonemBilgisi({ basis }: { basis: PeriodBasisView | undefined }) {
  const navigate = useNavigate();
  // Without a basis nothing is rendered.
  if (!basis) return null;
  const { summary, notes, rerunSuggested } = basis;
  if (!notes.length && !rerunSuggested) return <Notice>{summary}</Notice>;
  return (
    <Notice tone={rerunSuggested ? 'warning' : 'info'} collapsible summary={summary}>
      <div className="grid justify-items-start gap-2">
        {notes.map(eachText((note, key) => <p key={key}>{note}</p>))}
        {rerunSuggested && (
          <Button variant="outline" size="sm" onClick={() => void navigate({ to: '/veri/calistirmalar' })}>
            Çalıştırmalar ekranını aç
          </Button>
        )}
      </div>
    </Notice>
  );
}
