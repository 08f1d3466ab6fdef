/*
 * Shows beside the form what a use would come to before it is saved. UsePreview turns the typed
 * values into one request text, lets it settle, checks it against the contract and mounts Plan
 * only for a complete input. Plan then asks for the calculation and shows its figures with their
 * warnings, or the message that says why there is none.
 */
import { FactList } from '#kit/fields/fact-list.tsx';
import { useSettled } from '#kit/fields/use-settled.ts';
import { Figure } from '#kit/figures/figure.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { tesvikUsePreview } from '#shared/contracts/tesvik/yatirim/katki.ts';
import { moneyTextToMinor } from '#shared/text/money-input.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import type { NamedPool } from './forms.tsx';

const PAUSE_MS = 350;

/**
 * Half-typed amounts are normal here, so a text that can't be parsed becomes null and the
 * contract's schema decides whether null will do.
 */
function baseOf(text: string): number | null {
  try {
    return moneyTextToMinor(text);
  } catch {
    // The field itself tells what is wrong with it.
    return null;
  }
}

/** What the record would use, while it is typed. */
export function UsePreview({ pool, values }: { pool: NamedPool; values: RecordFormValues }) {
  const { period, source, taxableBaseMinor, productionBaseMinor, exportBaseMinor, investmentPeriod } = values;
  // Settles a string because strings compare by content; an object built here would be a new one
  // at each render. A ticked investmentPeriod counts only with source diger: left ticked under
  // another source, it is sent as false.
  const typed = useSettled(
    JSON.stringify({
      companyId: pool.companyId,
      certificateId: pool.certificateId,
      period,
      source,
      taxableBaseMinor: baseOf(String(taxableBaseMinor)),
      productionBaseMinor: baseOf(String(productionBaseMinor ?? '')),
      exportBaseMinor: baseOf(String(exportBaseMinor ?? '')),
      investmentPeriod: source === 'diger' && investmentPeriod === true,
    }),
    PAUSE_MS,
  );
  // On a failed check data is undefined, so an incomplete form sends no request and shows nothing.
  const input = tesvikUsePreview.input.safeParse(JSON.parse(typed)).data;
  return input ? <Plan input={input} /> : null;
}

function Plan({ input }: { input: Parameters<typeof useApiQuery<'tesvik.usePreview'>>[1] }) {
  const { data: plan } = useApiQuery('tesvik.usePreview', input);
  if (!plan) return null;
  if (!plan.ok) return <Notice tone="warning">{plan.message}</Notice>;
  const value = (figure: typeof plan.used) => <Figure value={figure} align="left" />;
  return (
    <div className="grid gap-3" aria-live="polite">
      <FactList
        items={{
          'Yazılacak katkı kullanımı': value(plan.used),
          'Yılın kullanımı': value(plan.cumulativeUsed),
          'Kalan katkı': value(plan.remainingAfter),
          'İndirimli oran': value(plan.reducedRate),
        }}
      />
      <NoteList notes={plan.warnings} />
    </div>
  );
}
