/*
 * Loads a company's saved cases of one kind, offers them in a select field and hands the caller
 * the whole picked case, not just its id.
 */
import { errorMessage } from '#kit/messages/error-text.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { CaseSummary } from '#shared/contracts/karar/yatirim.ts';
import { valueText } from '#shared/karar/yatirim/document/case-document.ts';
import { SelectField } from '../../form/fields.tsx';
import { useKararScope } from '../../form/scope.ts';

interface Props {
  kind: 'dcf' | 'wacc';
  label: string;
  value: string;
  error?: string;
  /**
   * Receives undefined when the chosen id matches no listed case, as with the empty option.
   */
  onPick(saved: CaseSummary | undefined): void;
}

/** A choice among the saved cases of another tool, each with its headline in its own currency. */
export function SavedCaseField({ kind, error, onPick, ...field }: Props) {
  const { companyId } = useKararScope();
  const list = useApiQuery('yatirim.liste', { companyId, kind, includeArchived: true });
  // Archived cases are fetched so that one already selected keeps its label; other archived cases
  // are not offered.
  const cases = list.data?.filter(({ id, status }) => status === 'aktif' || id === field.value) ?? [];
  return (
    <SelectField
      {...field}
      emptyLabel={cases.length ? 'Seçilmedi' : 'Kayıtlı dosya yok'}
      error={error ?? (list.error && errorMessage(list.error))}
      options={cases.map(({ id, title, headline, currency }) => ({
        value: id,
        label: headline ? `${title} · ${valueText(headline.figure, currency)} (${currency})` : title,
      }))}
      onChange={(id) => onPick(cases.find((one) => one.id === id))}
    />
  );
}
