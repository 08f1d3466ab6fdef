/*
 * Renders the fields of one draft line and reports each edit as a whole changed row; it keeps no
 * state of its own. The row holds typed text, which is read as numbers only by vatHint here and by
 * convert on sending. The chosen kind steers the rest: it can bring along another document type,
 * and it decides whether the expense category, the collection box and the notes on VAT are shown.
 */
import { Trash2Icon } from 'lucide-react';
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { DateField, MoneyField, PercentField } from '#kit/fields/typed-fields.tsx';
import { Button } from '#kit/primitives/button.tsx';
import {
  BOOK_DOCUMENT_TYPE_LABELS,
  BOOK_DOCUMENT_TYPES,
  BOOK_ENTRY_KIND_DEFS,
  BOOK_ENTRY_KINDS,
  type BookEntryKind,
  EXPENSE_CATEGORIES,
  EXPENSE_CATEGORY_LABELS,
} from '#shared/analiz/defter/entries.ts';
import { type DraftRow, vatHint } from './draft-row.ts';

/**
 * The option lists are built once for the module, in the order of the shared value lists.
 */
const KINDS = BOOK_ENTRY_KINDS.map((value) => ({ value, label: BOOK_ENTRY_KIND_DEFS[value].label }));
const DOCUMENTS = BOOK_DOCUMENT_TYPES.map((value) => ({ value, label: BOOK_DOCUMENT_TYPE_LABELS[value] }));
const CATEGORIES = EXPENSE_CATEGORIES.map((value) => ({ value, label: EXPENSE_CATEGORY_LABELS[value] }));

/** The chosen one of a select list's values. */
const chosen = <Value extends string, None>(
  values: readonly Value[],
  choice: string,
  none: None,
): Value | None => values.find((value) => value === choice) ?? none;

/**
 * The İ is listed by itself because the i flag doesn't pair it with a plain i. The word boundary
 * demands that a word begins with it: “Dükkan kirası” matches, “Hurda satışı” doesn't.
 */
const RENT = /\bk[iİ]ra/i;

interface Props {
  row: DraftRow;
  /** From 1. */
  number: number;
  /** Its income counts once it is collected; in other books an unpaid one counts as well, but for a landlord's rent. */
  freelance: boolean;
  /**
   * Gets the complete row, not just the changed fields, so the caller can put it in the old one's
   * place.
   */
  onChange(row: DraftRow): void;
  /** None for the only line. */
  onRemove: (() => void) | undefined;
}

/**
 * The collection box is for income: in a freelancer's book it is there for all of it, elsewhere
 * for a rent or a line already marked as uncollected. Without that last case, renaming an unticked
 * “Dükkan kirası” to “Dükkan” would hide the box while the line would still be sent as
 * uncollected.
 */
export function DraftFields({ row, number, freelance, onChange, onRemove }: Props) {
  // Values that change together must go into one call. Two calls in the same event would both
  // start from the same row, and the second would undo the first.
  const set = (values: Partial<DraftRow>) => onChange({ ...row, ...values });
  // The document type that is usual for a kind, against which chooseKind tells a default from a
  // choice.
  const paperOf = (kind: BookEntryKind) => (freelance && kind === 'gelir' ? 'e_smm' : 'fatura');
  // The document type follows the kind only while it is the usual one. For a freelancer, going
  // from gelir with e_smm to gider gives fatura, but another type picked by hand stays. Category
  // and collection mark are left in the row even where the new kind hides them; convert drops them
  // then, and switching back finds them again.
  const chooseKind = (kind: BookEntryKind) =>
    set({ kind, documentType: row.documentType === paperOf(row.kind) ? paperOf(kind) : row.documentType });
  // What was marked so stays in sight when its description changes.
  const mayBeOwed = row.kind === 'gelir' && (freelance || !row.collected || RENT.test(row.description));
  // Only advice while VAT is typed: with 1.000,50 at 20 and a VAT of 0 it is shown, yet convert
  // accepts the line. With an empty VAT field convert refuses the line with this same text.
  const hint = vatHint(row);
  return (
    <fieldset className="grid gap-3 rounded-md border p-3">
      <legend className="px-1 text-muted text-xs">{number}. satır</legend>
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
        <DateField label="Tarih" value={row.entryDate} onChange={(entryDate) => set({ entryDate })} />
        <SelectField
          label="Kayıt türü"
          value={row.kind}
          options={KINDS}
          onChange={(choice) => chooseKind(chosen(BOOK_ENTRY_KINDS, choice, row.kind))}
        />
        <SelectField
          label="Belge türü"
          value={row.documentType}
          options={DOCUMENTS}
          onChange={(type) => set({ documentType: chosen(BOOK_DOCUMENT_TYPES, type, row.documentType) })}
        />
        <TextField
          label="Belge no"
          maxLength={60}
          value={row.documentNo}
          onChange={(documentNo) => set({ documentNo })}
        />
        <TextField
          label="Açıklama"
          maxLength={500}
          className={row.kind === 'gider' || mayBeOwed ? 'col-span-2' : 'col-span-full'}
          value={row.description}
          onChange={(description) => set({ description })}
        />
        {row.kind === 'gider' && (
          <SelectField
            label="Gider türü"
            className="col-span-2"
            emptyLabel="Belirtilmedi"
            value={row.expenseCategory}
            options={CATEGORIES}
            onChange={(category) => set({ expenseCategory: chosen(EXPENSE_CATEGORIES, category, '') })}
          />
        )}
        {mayBeOwed && (
          <CheckField
            label="Tahsil edildi"
            className="col-span-2 self-end pb-2"
            checked={row.collected}
            onChange={(collected) => set({ collected })}
          />
        )}
      </div>
      <div className="grid grid-cols-2 items-end gap-3 lg:grid-cols-5">
        <MoneyField label="Tutar (KDV hariç)" value={row.amount} onChange={(amount) => set({ amount })} />
        <PercentField label="KDV oranı" value={row.vatRate} onChange={(vatRate) => set({ vatRate })} />
        <MoneyField label="KDV tutarı" value={row.vat} onChange={(vat) => set({ vat })} />
        <MoneyField
          label="Tevkif edilen KDV"
          value={row.vatWithheld}
          onChange={(vatWithheld) => set({ vatWithheld })}
        />
        <div className="flex items-end gap-2">
          <MoneyField
            label="Stopaj"
            className="flex-1"
            value={row.withholding}
            onChange={(withholding) => set({ withholding })}
          />
          {onRemove && (
            <Button
              variant="ghost"
              size="icon-sm"
              className="mb-0.5"
              aria-label={`${number}. satırı kaldır`}
              onClick={onRemove}
            >
              <Trash2Icon aria-hidden />
            </Button>
          )}
        </div>
      </div>
      {hint && <p className="text-muted text-xs">{hint}</p>}
      {row.kind === 'demirbas' && (
        <p className="text-muted text-xs">
          Binek otomobilin KDV’si indirilmez (KDVK md. 30/b): KDV’yi 0 yazın, tutara ekleyin. Yalnız işi binek
          otomobil kiralamak veya işletmek olanlar indirir.
        </p>
      )}
      {row.kind === 'kkeg' && (
        <p className="text-muted text-xs">Kârı azaltmaz, KDV’si indirilmez (GVK md. 41, KDVK md. 30/d).</p>
      )}
    </fieldset>
  );
}
