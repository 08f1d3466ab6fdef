/*
 * Edits one declaration record in a drawer, whether new, read from a file or already stored. The
 * parent passes the starting values; the drawer keeps them as typed text, works out period hints
 * and the replacement warning on each render, and turns the amounts into kuruş when saving. A save
 * may come back as a question: the drawer then shows it, and a second submit with unchanged values
 * counts as consent. After a successful save the parent hears of the record before the drawer
 * closes.
 */
import { useState } from 'react';
import { SelectField, TextAreaField, TextField } from '#kit/fields/controlled-fields.tsx';
import { DateField } from '#kit/fields/typed-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import { NoteList } from '#kit/form/note-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { DECLARATION_KIND_LABELS, DECLARATION_KINDS, isDeclarationKind } from '#shared/beyanname/kinds.ts';
import { DECLARATION_TOTAL_FIELDS, SIGNED_TOTAL } from '#shared/beyanname/records/totals.ts';
import { BEYANNAME_NOT_UZUNLUGU, type Declaration } from '#shared/contracts/beyanname/beyanname.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { asksForConfirmation } from '#shared/errors/confirmation.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { type FiscalYears, fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { acceptedFormsOf, normalizePeriodLabel } from '#shared/sirket/periods/period-label.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { monthNames, taxQuarterText } from '#shared/sirket/periods/quarter-names.ts';
import { capitalized } from '#shared/text/folding.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { type DeclarationForm, replacedNote, STATUS_OPTIONS, typedTotals } from './form-values.ts';

/**
 * Keyed by kind and field, as in "kdv1.indirilecekMinor". An entry here wins over the general hint
 * about signing losses, so one that covers the signed total must mention the minus sign itself.
 */
const TOTAL_HINTS: Readonly<Record<string, string>> = {
  'muhtasar.odenecekMinor':
    'Şubeler ayrı beyanname veriyorsa hepsinin toplamını yazın; ikinci kayıt düzeltme sayılır.',
  'kdv1.indirilecekMinor': 'Beyannamedeki “İndirimler toplamı”: önceki dönemden devreden KDV’yi de içerir.',
  'diger.ticariKarMinor': 'Yalnız gelir vergisi beyannamesinde; zararı eksi yazın.',
};
const KINDS = DECLARATION_KINDS.map((value) => ({ value, label: DECLARATION_KIND_LABELS[value] }));

/** Provisional tax has the quarters of the fiscal year, which need not be the calendar's. */
function periodHint({ kind, periodLabel }: DeclarationForm, years: FiscalYears): string {
  const forms = capitalized(acceptedFormsOf(kind));
  if (kind !== 'gecici') return forms;
  // Typed text that names a known tax quarter gets that quarter's own description. Blank,
  // half-typed or unknown text falls through to the list below.
  const { label } = normalizePeriodLabel(kind, periodLabel);
  const quarter = label && years.taxQuarterNamed(label);
  if (quarter) return taxQuarterText(quarter);
  // Today's date picks the fiscal year whose quarters are listed as examples, so the hint follows
  // the company's own year and not the calendar's.
  const quarters = years.taxQuartersOf(years.fiscalYearAt(localDateIso(new Date())));
  return quarters.map((one) => `${one.label}: ${monthNames(one)}`).join(', ');
}

interface Props {
  companyId: string;
  initial: DeclarationForm;
  onSaved?(saved: Declaration): void;
  onClose(): void;
}

export function DeclarationDrawer({ companyId, initial, onSaved, onClose }: Props) {
  // The initial values are taken once, on mount. The drawer counts as dirty as soon as the state
  // is another object than these, even if the user types the old value back.
  const [form, setForm] = useState(initial);
  const [error, setError] = useState<string | null>(null);
  /** What the user was asked about and saves all the same. */
  const [asked, setAsked] = useState<string | null>(null);
  // Builds on the form of the current render, so fields that change together must go in one call,
  // as the period's label and id do. Two calls in one event would lose the first one's values.
  const change = (values: Partial<DeclarationForm>) => {
    setForm({ ...form, ...values });
    // Consent holds for the values the user was asked about. After an edit the next save goes out
    // without it and may raise the question again.
    setAsked(null);
  };
  const close = useOwnClose(onClose);
  const save = useApiMutation('beyanname.kaydet', {
    onSuccess(saved) {
      const what = saved.status === 'taslak' ? 'taslağı' : 'beyannamesi';
      notifySuccess(`${saved.kindLabel} ${saved.periodText} ${what} kaydedildi.`);
      // The parent is told first, while the drawer is still there; closing comes last.
      onSaved?.(saved);
      close();
    },
    onError(failure) {
      // A request for confirmation becomes a warning and arms the next submit. Other failures show
      // their first field issue, or the general text when there is none.
      if (asksForConfirmation(failure)) setAsked(failure.message);
      else setError(fieldIssuesOf(failure)[0]?.message ?? errorMessage(failure));
    },
  });
  const submit = () => {
    const totals = typedTotals(form);
    // Also clears the error of the previous attempt. A single unreadable amount stops the save
    // before anything is sent.
    setError(totals ? null : 'Tutarlar 1.234,56 biçiminde yazılmalıdır.');
    if (!totals) return;
    // The form holds a missing date as empty text, while the save call gets null for it.
    const filedAt = form.filedAt || null;
    // The parsed totals must come after the spread, which still carries the typed texts. The first
    // submit sends acceptDoubts as false; after a question, with nothing edited since, it is true.
    save.mutate({ ...form, companyId, totals, filedAt, lines: undefined, acceptDoubts: asked !== null });
  };
  // Kind, period and fiscal year are locked for a stored record, so an edit can't move it to
  // another return.
  const isStored = form.id !== null;
  const { data: periods = [] } = useApiQuery('periods.list', { companyId });
  const years = fiscalYears(periods);
  // Stored labels are compared by strict equality below, so the typed period has to be normalized
  // first.
  const { label } = normalizePeriodLabel(form.kind, form.periodLabel);
  // Until the list arrives it is empty, and so no replacement warning shows yet. A change of kind
  // asks for that kind's records.
  const { data: records = [] } = useApiQuery('beyanname.liste', { companyId, kinds: [form.kind] });
  const replaced = replacedNote(form, label, records);
  // Two fiscal years can bear the same year number, and the label alone can't tell them apart.
  // With two or more matches the drawer asks which one is meant; with one or none the field stays
  // hidden.
  const named =
    form.kind === 'kurumlar'
      ? periods.filter((period) => String(period.year) === label && years.closesYear(period))
      : [];

  return (
    <FormDrawer
      open
      onOpenChange={onClose}
      title={isStored ? 'Beyanname kaydını değiştir' : 'Beyanname kaydı ekle'}
      description={form.sourceLabel ?? 'Bilmediğiniz tutarı boş bırakın; boş alan sıfır sayılmaz.'}
      dirty={form !== initial}
      submitting={save.isPending}
      onSubmit={submit}
    >
      {error && <Notice tone="danger">{error}</Notice>}
      {asked && <Notice tone="warning">{asked}</Notice>}
      <NoteList notes={replaced ? [...form.notes, replaced] : form.notes} tone="warning" />
      <div className="grid grid-cols-2 gap-3">
        <SelectField
          label="Beyanname türü"
          required
          disabled={isStored}
          value={form.kind}
          options={KINDS}
          onChange={(kind) => isDeclarationKind(kind) && change({ kind })}
        />
        <TextField
          label="Dönem"
          required
          disabled={isStored}
          maxLength={40}
          hint={periodHint(form, years)}
          value={form.periodLabel}
          onChange={(periodLabel) => change({ periodLabel, periodId: null })}
        />
        {named.length > 1 && (
          <SelectField
            label="Hesap dönemi"
            required
            disabled={isStored}
            hint={`${label} adını taşıyan ${named.length} hesap dönemi var.`}
            value={form.periodId ?? ''}
            options={named.map((period) => ({ value: period.id, label: formatPeriod(period) }))}
            onChange={(periodId) => change({ periodId })}
          />
        )}
        <SelectField
          label="Durum"
          required
          value={form.status}
          options={STATUS_OPTIONS}
          onChange={(status) => change({ status: status === 'taslak' ? status : 'verildi' })}
        />
        <DateField label="Veriliş tarihi" value={form.filedAt} onChange={(filedAt) => change({ filedAt })} />
        {DECLARATION_TOTAL_FIELDS[form.kind].map(({ key, label }) => (
          <TextField
            key={key}
            numeric
            label={label}
            hint={
              TOTAL_HINTS[`${form.kind}.${key}`] ?? (key === SIGNED_TOTAL ? 'Zararı eksi yazın.' : undefined)
            }
            value={form.totals[key] ?? ''}
            onChange={(text) => change({ totals: { ...form.totals, [key]: text } })}
          />
        ))}
      </div>
      <TextAreaField
        label="Not"
        rows={2}
        maxLength={BEYANNAME_NOT_UZUNLUGU}
        hint={
          form.kind === 'diger'
            ? 'Verginin adını yazın (ör. “Gelir vergisi”): takvim ve iş listesi beyannameyi bu addan tanır.'
            : undefined
        }
        value={form.note}
        onChange={(note) => change({ note })}
      />
    </FormDrawer>
  );
}
