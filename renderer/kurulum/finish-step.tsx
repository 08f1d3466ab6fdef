/*
 * Renders the closing page of the wizard: a list of what is done or still missing, and one button
 * for each chosen origin. A button hands the target path from ORIGIN_CARDS to the parent, which
 * does the saving and the navigation.
 */
import { CheckIcon, MinusIcon } from 'lucide-react';
import { Button } from '#kit/primitives/button.tsx';
import { SETUP_DATA_ORIGIN_LABELS, type SetupDataOrigin } from '#shared/sirket/setup/wizard.ts';
import { ORIGIN_CARDS } from './origins.ts';
import type { SummaryItem } from './progress.ts';

interface Props {
  summary: readonly SummaryItem[];
  /**
   * Two origins may share a target, as 'dosya' and 'elle' do; they still get a button each.
   */
  origins: readonly SetupDataOrigin[];
  /**
   * The wizard is saved as completed before it navigates, so a failed save leaves the user on this
   * page.
   */
  onOpen(path: string): void;
}

/** Sums up what was chosen and leads to the screens where the data is brought in. */
export function FinishStep({ summary, origins, onOpen }: Props) {
  return (
    <div className="grid gap-5">
      <dl className="grid gap-3">
        {summary.map(({ title, done, text }) => (
          <div key={title} className="flex items-start gap-3">
            {done ? (
              <CheckIcon aria-label="Tamam" className="mt-0.5 size-4 shrink-0 text-success" />
            ) : (
              <MinusIcon aria-label="Eksik" className="mt-0.5 size-4 shrink-0 text-muted" />
            )}
            <div>
              <dt className="font-medium">{title}</dt>
              <dd className="text-muted">{text}</dd>
            </div>
          </div>
        ))}
      </dl>
      <div className="flex flex-wrap gap-2">
        {origins.map((origin) => (
          <Button key={origin} variant="outline" onClick={() => onOpen(ORIGIN_CARDS[origin].target)}>
            {SETUP_DATA_ORIGIN_LABELS[origin]} ekranını aç
          </Button>
        ))}
      </div>
    </div>
  );
}
