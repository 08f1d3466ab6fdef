/*
 * Lets the user add or edit a management balance sheet in a drawer, with the rows of a preset
 * layout or rows of his own. Amounts stay text while he types and become minor units on submit,
 * where the contract's schema checks the whole sheet before it is sent. One values object holds
 * the form, and a second state keeps rows of layouts he has left, so that switching back can
 * restore them. The drawer closes after a successful save; an error is notified and the typed
 * values stay.
 */
import { PlusIcon, XIcon } from 'lucide-react';
import { useState } from 'react';
import { withPastedCells } from '#kit/fields/cell-paste.ts';
import { CellInput, SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { DateField } from '#kit/fields/typed-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { type SheetDetail, yonetimBilancosuKaydet } from '#shared/contracts/kapanis/grup.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import {
  CUSTOM_LAYOUT_CODE,
  customItemCode,
  getLayout,
  type ItemDefinition,
  LAYOUT_CODES,
  layoutName,
  SECTION_KEYS,
  SECTION_PLACES,
  sectionKeyOf,
} from '#shared/kapanis/grup/layouts.ts';
import { minorToMoneyText, moneyTextToMinor } from '#shared/text/money-input.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { useGroup, Warnings } from './group-parts.tsx';

interface Item extends ItemDefinition {
  /**
   * Text as typed, empty for no balance; it may be unreadable until submit checks it.
   */
  amount: string;
}

const SECTION_NAMES = {
  currentAssets: 'Dönen varlık',
  shortLiabilities: 'Kısa vadeli borç',
  longLiabilities: 'Uzun vadeli borç',
} as const;
/**
 * The order of SECTION_KEYS is the order of the choices, and each key needs a name in
 * SECTION_NAMES.
 */
const SECTION_OPTIONS = SECTION_KEYS.map((value) => ({ value, label: SECTION_NAMES[value] }));
const LAYOUT_OPTIONS = LAYOUT_CODES.map((value) => ({ value, label: layoutName(value) }));

/** Amounts for which this layout has a place are taken from the one before, else from those `left` earlier. */
const itemsOf = (layoutCode: string, typed: readonly Item[], left: readonly Item[] = []): readonly Item[] =>
  getLayout(layoutCode)?.map((item) => ({
    ...item,
    amount: [...typed, ...left].find(({ code }) => code === item.code)?.amount ?? '',
  })) ?? typed;

/**
 * The random code gives the row a stable React key while its label changes. In the custom layout
 * submit replaces it with a code from customItemCode.
 */
const newItem = (): Item => ({
  code: crypto.randomUUID(),
  label: '',
  amount: '',
  ...SECTION_PLACES.currentAssets,
});

/** NaN for what is no amount. */
function minorOf(text: string): number | null {
  try {
    // Blank text means that no balance is known and gives null, which is kept apart from a typed
    // 0.
    return text.trim() ? moneyTextToMinor(text) : null;
  } catch {
    // Turning the exception into NaN lets submit name the row that cannot be read instead of
    // failing as a whole.
    return Number.NaN;
  }
}

export function SheetForm({ sheet, onClose }: { sheet: SheetDetail | null; onClose(): void }) {
  const { options, selectedId } = useGroup();
  // Held in state so that the object is built once and keeps its identity: dirty compares values
  // with it by reference. An existing sheet gets its minor amounts turned back into text, with
  // null as blank. A new one starts from the selected company, today's local date and the first
  // layout.
  const [initial] = useState(() => ({
    companyId: sheet?.companyId ?? selectedId ?? '',
    sheetDate: sheet?.sheetDate ?? localDateIso(new Date()),
    layoutCode: sheet?.layoutCode ?? LAYOUT_CODES[0],
    items:
      sheet?.items.map(
        ({ code, label, side, term, amountMinor }): Item => ({
          code,
          label,
          side,
          term,
          amount: amountMinor === null ? '' : minorToMoneyText(amountMinor),
        }),
      ) ?? itemsOf(LAYOUT_CODES[0], []),
  }));
  const [values, setValues] = useState(initial);
  /** What was typed in layouts that the user has left: he may come back to them. */
  const [left, setLeft] = useState<readonly Item[]>([]);
  const [problem, setProblem] = useState<string>();
  const close = useOwnClose(onClose);
  const save = useApiMutation('yonetimBilancosu.kaydet', {
    onSuccess: () => {
      notifySuccess('Yönetim bilançosu kaydedildi.');
      close();
    },
    onError: notifyError,
  });
  const { items, layoutCode } = values;
  const custom = layoutCode === CUSTOM_LAYOUT_CODE;
  // Merges into the values of this render. Two calls in one handler would start from the same
  // values and the later would undo the earlier, so changes that belong together go into one call.
  // Each call makes a new object, which leaves the form dirty even when the old text is typed
  // back.
  const set = (change: Partial<typeof initial>) => setValues({ ...values, ...change });
  // Finds the row by reference, so item must come from the current items; an older object matches
  // nothing and its change is lost.
  const setItem = (item: Item, change: Partial<Item>) =>
    set({ items: items.map((other) => (other === item ? { ...item, ...change } : other)) });

  // index and field tell which cell received the paste. A maker of blank rows is passed for the
  // custom layout alone, since the rows of a preset layout are fixed.
  const paste = (cells: string[][], index: number, field: 'label' | 'amount') =>
    set({
      items: withPastedCells(items, cells, {
        fields: ['label', 'amount'],
        index,
        field,
        blank: custom ? newItem : undefined,
      }),
    });

  const submit = () => {
    // Custom codes are made from the label and the one-based position, so the first row passes 1;
    // preset rows keep the code of their layout.
    const read = items.map(({ amount, ...item }, index) => ({
      ...item,
      code: custom ? customItemCode(item.label, index + 1) : item.code,
      amountMinor: minorOf(amount),
    }));
    // Written as a negated comparison because NaN >= 0 is false: this catches unreadable and
    // negative amounts alike. null counts as 0 here and passes, but stays null in read. So 125000
    // and null pass, while -1 and NaN do not.
    const unread = read.find(({ amountMinor }) => !((amountMinor ?? 0) >= 0));
    if (unread) return setProblem(`"${unread.label}" tutarı okunamadı veya negatif.`);
    // Later spreads win: the form's values replace those of the sheet, and read replaces the rows
    // that still hold text. For a new sheet, spreading null adds nothing.
    const { data, error } = yonetimBilancosuKaydet.input.safeParse({
      // What the form has no field for stays as the sheet holds it.
      ...sheet,
      ...values,
      items: read,
    });
    // Shows the first issue, or clears an earlier problem when parsing succeeds.
    setProblem(error?.issues[0]?.message);
    if (data) save.mutate(data);
  };

  return (
    <FormDrawer
      open
      onOpenChange={onClose}
      width={680}
      title={sheet ? 'Yönetim bilançosunu düzenle' : 'Yönetim bilançosu ekle'}
      description="Boş bırakılan kalem sıfır sayılmaz; bakiyesi olmayan kaleme 0 yazın."
      dirty={values !== initial}
      submitting={save.isPending}
      onSubmit={submit}
    >
      <div className="grid gap-3">
        <Warnings items={sheet?.issues ?? []} />
        <div className="grid grid-cols-2 gap-3">
          <SelectField
            label="Şirket"
            className="col-span-2"
            required
            disabled={Boolean(sheet)}
            options={options}
            value={values.companyId}
            onChange={(companyId) => set({ companyId })}
          />
          <DateField
            label="Bilanço tarihi"
            required
            value={values.sheetDate}
            onChange={(sheetDate) => set({ sheetDate })}
          />
          <SelectField
            label="Düzen"
            options={LAYOUT_OPTIONS}
            value={layoutCode}
            onChange={(code) => {
              // The newest rows go in front because itemsOf takes the first match by code. An
              // amount of 1.250,00 in a row that the next layout lacks is thus found again on
              // return, even after several changes.
              setLeft([...items, ...left]);
              // left is still the value of this render here, so the current items are passed
              // separately. A cleared amount is empty text rather than undefined, so it wins over
              // an older amount in left. When getLayout returns nothing for the code, the current
              // rows stay as they are.
              set({ layoutCode: code, items: itemsOf(code, items, left) });
            }}
          />
        </div>
        {items.map((item, index) => (
          <div key={item.code} data-cells className="grid grid-cols-[1fr_11rem_9rem_auto] items-center gap-2">
            {custom ? (
              <>
                <CellInput
                  label={`${index + 1}. kalemin adı`}
                  value={item.label}
                  onChange={(label) => setItem(item, { label })}
                  onCells={(cells) => paste(cells, index, 'label')}
                />
                <OptionSelect
                  id={`yer-${item.code}`}
                  label={`${index + 1}. kalemin yeri`}
                  options={SECTION_OPTIONS}
                  value={sectionKeyOf(item)}
                  onChange={(chosen) =>
                    setItem(
                      item,
                      SECTION_PLACES[SECTION_KEYS.find((key) => key === chosen) ?? 'currentAssets'],
                    )
                  }
                />
              </>
            ) : (
              <>
                <span>{item.label}</span>
                <span className="text-muted text-sm">{SECTION_NAMES[sectionKeyOf(item)]}</span>
              </>
            )}
            <CellInput
              numeric
              label={`${item.label || `${index + 1}. kalem`} tutarı`}
              value={item.amount}
              onChange={(amount) => setItem(item, { amount })}
              onCells={(cells) => paste(cells, index, 'amount')}
            />
            {custom && (
              <Button
                variant="ghost"
                size="icon-sm"
                aria-label={`${index + 1}. kalemi çıkar`}
                onClick={() => set({ items: items.filter((other) => other !== item) })}
              >
                <XIcon />
              </Button>
            )}
          </div>
        ))}
        {custom && (
          <Button
            variant="outline"
            size="sm"
            className="justify-self-start"
            onClick={() =>
              set({
                items: [...items, newItem()],
              })
            }
          >
            <PlusIcon /> Kalem ekle
          </Button>
        )}
        {problem && <Notice tone="warning">{problem}</Notice>}
      </div>
    </FormDrawer>
  );
}
