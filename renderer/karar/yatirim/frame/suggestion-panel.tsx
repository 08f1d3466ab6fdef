import { Figure } from '#kit/figures/figure.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import type { Suggestion } from '#shared/contracts/karar/yatirim.ts';
import { NoteList } from '../../form/fields.tsx';
import type { ToolForm } from './definition.ts';
import type { Values } from './values.ts';

interface Props {
  companyId: string;
  form: ToolForm;
  targets: Partial<Record<Suggestion['field'], { field: string; also?: Values }>>;
}

/** What the company's accounts and the ledger offer for this tool's fields. */
export function SuggestionPanel({ companyId, form, targets }: Props) {
  const { periodId } = useAppContext();
  const { data, error, refetch } = useApiQuery('yatirim.oneri', { companyId, periodId });
  if (error) return <QueryErrorNotice error={error} what="Öneriler" onRetry={refetch} />;
  if (!data) return null;
  const offers = data.suggestions.flatMap((offer) => {
    const target = targets[offer.field];
    return target ? { offer, ...target } : [];
  });
  /** The tool takes nothing from the company's accounts. */
  const onlyTax = Object.values(targets).every(({ field }) => field === 'taxRate');
  const otherCurrency = `Öneri ${data.currency} cinsindendir; ${form.currency} formuna yazılamaz.`;
  return (
    <Ayrinti baslik={`Şirketin verilerinden öneriler (${offers.length})`} testId="yatirim-oneriler">
      <div className="grid gap-2">
        {offers.map(({ offer, field, also }) => (
          <div key={offer.field} className="flex items-center gap-3 text-sm">
            <span className="min-w-0 grow">
              {offer.label} <span className="block text-muted text-xs">{offer.sourceLabel}</span>
            </span>
            <Figure value={offer.figure} currency={data.currency} decimals={2} />
            <ActionButton
              type="button"
              size="sm"
              variant="outline"
              aria-label={`${offer.label} önerisini kullan`}
              disabledReason={
                offer.figure.unit === 'para' && form.currency !== data.currency ? otherCurrency : null
              }
              onClick={() => {
                form.accept(field, offer, also);
                notifySuccess(`${onlyTax ? 'Vergi oranı' : offer.label} öneriden forma yazıldı.`);
              }}
            >
              Kullan
            </ActionButton>
          </div>
        ))}
        {(!onlyTax || !offers.length) && <NoteList notes={data.notes} />}
      </div>
    </Ayrinti>
  );
}
