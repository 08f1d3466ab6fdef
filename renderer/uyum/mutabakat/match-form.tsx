/*
 * Collects the invoice list, ledger, account prefix, dates and declared base for a matching run,
 * and starts it. The values shown are computed on each render: proposalFor derives them from the
 * chosen list and the kept edits are laid over them, so nothing has to be synchronised once the
 * lists load. Submitting converts the texts to the operation's input, and the result goes to
 * onMatched with that input. Conversion errors and server errors share one map keyed by field
 * name.
 */
import { type FormEvent, type ReactNode, useState } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { convertField, type FieldErrorMap, fieldErrorsOf } from '#kit/fields/field-conversion.ts';
import { Notice } from '#kit/fields/notice.tsx';
import { DateField } from '#kit/fields/typed-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { MutabakatDosyasi } from '#shared/contracts/beyanname/mutabakat.ts';
import type { MutabakatSonucu } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { lastDayOfMonth } from '#shared/sirket/periods/period-label.ts';
import { moneyTextToMinor } from '#shared/text/money-input.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { dateRangeOf } from '../../veri/efatura/date-range.ts';

export type MatchRequest = OperationInput<'mutabakat.eslestir'>;

/** What a list suggests: its own months, the customers or the suppliers, and all ledgers together. */
function proposalFor({ kind, periodStart, periodEnd }: MutabakatDosyasi) {
  // The slice cuts a date to its month: a list from 2024-03-15 to 2024-04-10 proposes 2024-03-01
  // up to the last day of April. A missing end of the period leaves that field empty, and every
  // kind other than 'efatura_alis' gets prefix 120.
  return {
    baslangic: periodStart ? `${periodStart.slice(0, 7)}-01` : '',
    bitis: periodEnd ? lastDayOfMonth(periodEnd.slice(0, 7)) : '',
    muavinBatchId: '',
    hesapOneki: kind === 'efatura_alis' ? '320' : '120',
    beyanMatrah: '',
  };
}

interface Props {
  companyId: string;
  /** Stands in the form's place while the company has no list. */
  noList: ReactNode;
  onMatched(result: MutabakatSonucu, request: MatchRequest): void;
}

export function MatchForm({ companyId, noList, onMatched }: Props) {
  const lists = useApiQuery('mutabakat.dosyalar', { companyId });
  const ledgers = useApiQuery('mutabakat.muavinler', { companyId });
  // The edits count only for the list named by dosyaId, so the two are stored together and
  // replaced together.
  const [{ dosyaId, edits }, setTyped] = useKeptEntries<{
    dosyaId: string;
    edits: Partial<ReturnType<typeof proposalFor>>;
  }>('uyum.mutabakat', { dosyaId: '', edits: {} });
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const match = useApiMutation('mutabakat.eslestir', {
    onSuccess: onMatched,
    // Errors that belong to a field appear beside it; the toast also covers a failure that belongs
    // to none.
    onError(failure) {
      setErrors(fieldErrorsOf(failure));
      notifyError(failure);
    },
  });
  // One failed query is enough to replace the form, as both supply choices. Retrying refetches the
  // first that failed; if the other failed too, its error shows next.
  const failed = [lists, ledgers].find(({ error }) => error);
  if (failed)
    return (
      <QueryErrorNotice
        error={failed.error}
        what="Liste ve muavin seçenekleri"
        onRetry={() => void failed.refetch()}
      />
    );
  if (!lists.data || !ledgers.data) return <Skeleton className="h-36" />;
  // An empty dosyaId, or a kept one that is no longer among the lists, falls back to the first
  // list.
  const list = lists.data.find(({ id }) => id === dosyaId) ?? lists.data[0];
  // Has to follow the loading test: an empty array means there is no list, whereas missing data
  // means it isn't known yet.
  if (!list) return noList;

  const { muavinler, neden } = ledgers.data;
  // Spreading false adds nothing, so edits made for another list are ignored and the pure proposal
  // shows.
  const values = { ...proposalFor(list), ...(list.id === dosyaId && edits) };
  const field = (key: keyof typeof values) => ({
    value: values[key],
    error: errors[key],
    onChange(text: string) {
      // Stores all the current values and not just the changed one, so the first edit fixes the
      // whole proposal for this list. It also records list.id, which matters when the list was the
      // fallback and dosyaId was still empty.
      setTyped({ dosyaId: list.id, edits: { ...values, [key]: text } });
    },
  });
  const chooseList = (id: string) => {
    // Dropping the edits lets the new list's proposal through: going from a sales list to a
    // purchase list turns prefix 120 into 320.
    setTyped({ dosyaId: id, edits: {} });
    setErrors({});
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // The typed text is taken out of the request because the operation receives beyanMatrahMinor
    // in its place.
    const { beyanMatrah, ...request } = values;
    const found: FieldErrorMap = {};
    const beyanMatrahMinor = convertField(found, 'beyanMatrah', () => moneyTextToMinor(beyanMatrah), null);
    // Set even when nothing was found, which clears the messages of the previous attempt.
    setErrors(found);
    if (found.beyanMatrah) return;
    // The choice of all ledgers together is an empty string in the select but null in the request.
    const muavinBatchId = request.muavinBatchId || null;
    match.mutate({ ...request, muavinBatchId, companyId, dosyaId: list.id, beyanMatrahMinor });
  };
  return (
    <form
      noValidate
      aria-label="Eşleştirme"
      onSubmit={submit}
      className="grid gap-3 rounded-md border bg-surface p-3"
    >
      {neden && <Notice tone="warning">{neden}</Notice>}
      <div className="grid grid-cols-2 gap-3">
        <SelectField
          label="Fatura listesi"
          value={list.id}
          error={errors.dosyaId}
          onChange={chooseList}
          options={lists.data.map(({ id, fileName }) => ({ value: id, label: fileName }))}
        />
        <SelectField
          label="Muavin"
          emptyLabel="Bütün muavinler birlikte"
          {...field('muavinBatchId')}
          options={muavinler.map((ledger) => ({
            value: ledger.id,
            label: `${ledger.label} (${dateRangeOf(ledger)})`,
          }))}
        />
      </div>
      <div className="grid grid-cols-[7rem_1fr_1fr_1.2fr_auto] items-start gap-3">
        <TextField label="Hesap öneki" {...field('hesapOneki')} />
        <DateField label="Başlangıç" {...field('baslangic')} />
        <DateField label="Bitiş" {...field('bitis')} />
        <TextField
          numeric
          label="Beyan matrahı"
          placeholder="Kayıtlardan alınır"
          disabled={list.kind === 'efatura_alis'}
          {...field('beyanMatrah')}
        />
        <div className="pt-6.5">
          <ActionButton
            type="submit"
            disabled={match.isPending}
            disabledReason={muavinler.length ? null : (neden ?? 'Önce muavin yükleyin.')}
          >
            {match.isPending ? 'Eşleştiriliyor…' : 'Eşleştir'}
          </ActionButton>
        </div>
      </div>
    </form>
  );
}
