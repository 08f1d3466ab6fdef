/*
 * Prepares a replacement instalment plan as editable text rows and saves it as a whole. Generator
 * asks the API for equal instalments and turns the answer into rows; typing, pasting, adding and
 * removing then each hand a new array to the parent, which owns the rows. Nothing is parsed while
 * editing: planLinesOf reads the texts on save, so a bad amount is refused at that point. The
 * parent hears of a save only after the mutation has succeeded.
 */
import { PlusIcon, XIcon } from 'lucide-react';
import { useState } from 'react';
import { severalCells, withPastedCells } from '#kit/fields/cell-paste.ts';
import { CellInput, SelectField } from '#kit/fields/controlled-fields.tsx';
import { DateField, MoneyField, NumberField } from '#kit/fields/typed-fields.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { call } from '#renderer/app/api/call.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { INSTALLMENT_FREQUENCIES, INSTALLMENT_FREQUENCY_LABELS } from '#shared/banka/kredi/terms.ts';
import type { Product } from '#shared/contracts/banka/products.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { readDate } from '#shared/sheets/list-cells.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import { wholeNumberOf } from '#shared/text/whole-number.ts';
import { AMOUNT_COLUMNS, EMPTY_ROW, installmentAmountOf, type ProposalRow, planLinesOf } from './proposal.ts';

/**
 * "yok" is left out because generating a series needs a spacing between due dates.
 */
const FREQUENCY_OPTIONS = labelOptions(INSTALLMENT_FREQUENCY_LABELS).filter(({ value }) => value !== 'yok');

/**
 * Must keep the left-to-right order of the table's cells, since pasted cells are laid out along
 * this list.
 */
const ROW_FIELDS = ['due', ...AMOUNT_COLUMNS.map(([key]) => key)] as const;

interface Props {
  product: Product;
  rows: readonly ProposalRow[];
  onChange(rows: ProposalRow[]): void;
  onSaved(): void;
}

/**
 * Collects the terms for equal instalments and replaces the parent's rows with the result. It
 * needs just the product and onChange, because it never looks at the rows already there.
 */
function Generator({ product, onChange }: Pick<Props, 'product' | 'onChange'>) {
  // Texts as typed, turned into numbers only when generating. The product seeds the frequency on
  // first mount; a later product prop doesn't reset it.
  const [terms, setTerms] = useState({
    first: '',
    count: '12',
    frequency: String(product.installmentFrequency),
    interval: '',
    amount: '',
  });
  const [busy, setBusy] = useState(false);
  // Yields the value and change handler that a field spreads, so each input edits one key and the
  // others are copied over.
  const bind = (key: keyof typeof terms) => ({
    value: terms[key],
    onChange: (value: string) => setTerms({ ...terms, [key]: value }),
  });

  // The amount is parsed while the arguments are being built, so a missing or negative one throws
  // before any request goes out. A count that isn't a whole number is sent as 0, and the month
  // interval is null unless the frequency is "ozel".
  const generate = async () => {
    // Narrows the plain string to a known frequency; a text that matches none becomes "aylik".
    const frequency = INSTALLMENT_FREQUENCIES.find((known) => known === terms.frequency) ?? 'aylik';
    const { errors, lines } = await call('installments.generate', {
      installmentAmountMinor: installmentAmountOf(terms.amount),
      firstDueDate: terms.first,
      count: wholeNumberOf(terms.count) ?? 0,
      frequency,
      customIntervalMonths: frequency === 'ozel' ? (wholeNumberOf(terms.interval) ?? 0) : null,
    });
    // The call can succeed and still report errors in its result. Throwing here takes them down
    // the same path as a failed call and leaves the existing rows untouched.
    if (errors.length) throw new ZvError('DOGRULAMA', errors.join(' '));
    // Replaces all rows, including ones corrected by hand. Only due date and total are filled; the
    // parts stay empty. The total goes back to text because the cells edit text.
    onChange(
      lines.map(({ dueDate, totalMinor }) => ({
        ...EMPTY_ROW,
        due: dueDate,
        total: minorToMoneyText(totalMinor),
      })),
    );
  };
  // Since generate is async, even a refusal thrown while reading the amount arrives as a rejection
  // and reaches notifyError. The finally step frees the button after success and failure alike.
  const start = () => {
    setBusy(true);
    void generate()
      .catch(notifyError)
      .finally(() => setBusy(false));
  };
  return (
    <div className="flex flex-wrap items-end gap-3">
      <DateField label="İlk taksit vadesi" className="w-40" {...bind('first')} />
      <NumberField label="Taksit sayısı" className="w-28" min={1} {...bind('count')} />
      <SelectField label="Sıklık" className="w-36" options={FREQUENCY_OPTIONS} {...bind('frequency')} />
      {terms.frequency === 'ozel' && (
        <NumberField label="Aralık (ay)" className="w-24" min={1} {...bind('interval')} />
      )}
      <MoneyField label="Taksit tutarı" className="w-44" currency={product.currency} {...bind('amount')} />
      <Button variant="outline" disabled={busy} onClick={start}>
        {busy ? 'Oluşturuluyor…' : 'Taksitleri oluştur'}
      </Button>
    </div>
  );
}

/** Equal instalments to begin with, corrected row by row; saving replaces the whole plan. */
export function PlanProposal({ product, rows, onChange, onSaved }: Props) {
  const { mutateAsync, isPending } = useApiMutation('installments.replacePlan');
  // planLinesOf throws before the mutation starts if a row can't be saved. Any failure skips
  // onSaved, so the typed rows remain for another try.
  const save = async () => {
    const { companyId, id: productId, version: productVersion } = product;
    await mutateAsync({ companyId, productId, productVersion, lines: planLinesOf(rows) });
    notifySuccess('Taksit planı kaydedildi.');
    onSaved();
  };
  return (
    <div className="grid grid-cols-1 gap-3">
      <Generator product={product} onChange={onChange} />
      {rows.length > 0 && (
        <PlainTable
          caption="Yeni plan"
          headers={['No', 'Vade', ...AMOUNT_COLUMNS.map(([, label]) => label), '']}
          className="max-h-72 overflow-y-auto"
        >
          {rows.map((row, index) => {
            // Counts from 1 and doubles as the React key, which therefore marks a position, not a
            // row: after row 2 is removed, the former row 3 renders under "2. taksit". Cells must
            // take their text from rows for this to work.
            const place = `${index + 1}. taksit`;
            // "with" returns a copy in which one row is replaced, so the parent's array isn't
            // changed in place.
            const set = (key: keyof ProposalRow, value: string) =>
              onChange(rows.with(index, { ...row, [key]: value }));
            // Takes the field first and the cells later, so each cell can prepare its own handler;
            // index and field tell withPastedCells where the paste begins.
            const paste = (field: keyof ProposalRow) => (cells: string[][]) =>
              onChange(
                withPastedCells(rows, cells, {
                  fields: ROW_FIELDS,
                  index,
                  field,
                  // Handing out the same object is fine here because edits copy a row instead of
                  // writing to it.
                  blank: () => EMPTY_ROW,
                  // Only the due date is converted, as its input needs a date value; amounts stay
                  // as pasted until the plan is saved.
                  read: (into, text) => (into === 'due' ? readDate(text) : text),
                }),
              );
            return (
              <tr key={place} className="[&>td]:px-1! [&>td]:py-1!">
                <th scope="row">{index + 1}</th>
                <td>
                  <Input
                    type="date"
                    aria-label={`${place} vadesi`}
                    className="h-8"
                    value={row.due}
                    onChange={(event) => set('due', event.target.value)}
                    onPaste={severalCells(paste('due'))}
                  />
                </td>
                {AMOUNT_COLUMNS.map(([key, label]) => (
                  <td key={key}>
                    <CellInput
                      numeric
                      label={`${place}: ${label}`}
                      value={row[key]}
                      onChange={(value) => set(key, value)}
                      onCells={paste(key)}
                    />
                  </td>
                ))}
                <td>
                  <Button
                    variant="ghost"
                    size="icon-xs"
                    aria-label={`${place} satırını çıkar`}
                    onClick={() => onChange(rows.toSpliced(index, 1))}
                  >
                    <XIcon />
                  </Button>
                </td>
              </tr>
            );
          })}
        </PlainTable>
      )}
      <div className="flex items-center gap-3">
        <Button variant="outline" size="sm" onClick={() => onChange([...rows, EMPTY_ROW])}>
          <PlusIcon />
          Satır ekle
        </Button>
        <p className="flex-1 text-muted text-xs">
          Kaydedince yürürlükteki planın yerini alır; ürünün vadesi son taksitin vadesi olur.
        </p>
        <ActionButton
          permission="edit"
          module="banka"
          disabled={isPending}
          onClick={() => void save().catch(notifyError)}
        >
          Planı kaydet
        </ActionButton>
      </div>
    </div>
  );
}
