/*
 * Keeps the editable list of machines that goes with a result: it makes the rows, checks them,
 * turns them into request data and draws them. Rows start from a certificate, a saved run, a
 * stored draft or the add button, and they all pass through `machineRow`, which gives each its
 * key. While edited, amounts and dates stay text; `machineRequest` converts the amount but checks
 * nothing, so `machineRowsError` has to return null first. The component holds no state of its own
 * and passes a whole new list to `onChange` for every change.
 */
import { PlusIcon, Trash2Icon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { DateField, MoneyField } from '#kit/fields/typed-fields.tsx';
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import { Button } from '#kit/primitives/button.tsx';
import type { KdvMachine, KdvRun } from '#shared/contracts/tesvik/istisna/kdv.ts';
import type { IstisnaContext } from '#shared/contracts/tesvik/istisna/operations.ts';
import { isValidIsoDate } from '#shared/dates/iso-date.ts';
import {
  MACHINE_EVENT_LABELS,
  MACHINE_KIND_LABELS,
  MACHINE_KINDS,
  type MachineKind,
} from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { formatDate } from '#shared/text/dates.ts';
import { minorToMoneyText, moneyTextToMinor, tryParseMoneyText } from '#shared/text/money-input.ts';

export interface MachineRow {
  /**
   * Identifies the row for React and for edits within the list. It is local to the page:
   * `machineRequest` leaves it out.
   */
  key: number;
  description: string;
  kind: MachineKind;
  /**
   * Money as typed, so that a half-written amount can be held; it becomes minor units only in
   * `machineRequest`.
   */
  amount: string;
  purchaseDate: string;
  invoiceNo: string;
  /**
   * Null means that nobody has checked the list yet. The row has no input for this or for the
   * invoice number; both are only carried along from a saved run.
   */
  inList: boolean | null;
  /** What became of it; taken over from the result that is corrected. */
  event: Pick<KdvMachine, 'eventKind' | 'eventDate' | 'eventNote'> | null;
}

/**
 * Shared by all lists in the module, so rows from a certificate and rows added by hand can be
 * mixed without two having the same key.
 */
let keys = 0;

/**
 * The given values are spread last and win over the defaults. An explicit undefined would also
 * win, which is why callers turn missing values into '' or null themselves.
 */
export const machineRow = (values: Partial<Omit<MachineRow, 'key'>> = {}): MachineRow => {
  keys += 1;
  return {
    key: keys,
    description: '',
    kind: 'yeni',
    amount: '',
    purchaseDate: '',
    invoiceNo: '',
    inList: null,
    event: null,
    ...values,
  };
};

type Certificate = IstisnaContext['certificates'][number];

/**
 * A row has no currency, so an amount in another currency is left empty rather than read as lira.
 * The kind stays at its default, and a missing invoice date becomes '', which `machineRowsError`
 * reports until a date is chosen.
 */
export const rowsOfCertificate = ({ machines }: Certificate): MachineRow[] =>
  machines.map(({ description, currency, amountMinor, invoiceDate }) =>
    machineRow({
      description,
      amount: currency === 'TRY' ? minorToMoneyText(amountMinor) : '',
      purchaseDate: invoiceDate ?? '',
    }),
  );

/**
 * Takes over only the active machines of the run, so archived ones do not come back with a
 * correction. An unknown amount becomes empty text, while a stored 0 stays an amount. Without an
 * event kind, `event` is null and any date or note is not carried along.
 */
export const rowsOfRun = ({ machines }: KdvRun): MachineRow[] =>
  machines
    .filter(({ status }) => status === 'aktif')
    .map(({ description, kind, amountMinor, purchaseDate, invoiceNo, inList, ...machine }) =>
      machineRow({
        description,
        kind,
        amount: amountMinor === null ? '' : minorToMoneyText(amountMinor),
        purchaseDate,
        invoiceNo: invoiceNo ?? '',
        inList,
        event: machine.eventKind && {
          eventKind: machine.eventKind,
          eventDate: machine.eventDate,
          eventNote: machine.eventNote,
        },
      }),
    );

/** What is wrong with the first faulty row. */
export function machineRowsError(rows: readonly MachineRow[]): string | null {
  // Stops at the first fault, row by row and in the order of the checks below. An empty list
  // passes, since machines are optional.
  for (const { description, purchaseDate, amount, event } of rows) {
    const name = description.trim();
    // The length is measured without outer spaces: " A " counts as one character and is refused,
    // "AB" passes.
    if (name.length < 2) return 'Her makine kaleminin adını yazın.';
    if (!isValidIsoDate(purchaseDate)) return `"${name}" için alış tarihini seçin.`;
    // ISO dates sort as text in calendar order, so '2024-03-01' < '2024-12-31' needs no parsing.
    // This relies on the check above having accepted the purchase date. An event on the day of
    // purchase passes.
    if (event?.eventDate && event.eventDate < purchaseDate)
      return `"${name}" için kayıtlı olay (${formatDate(event.eventDate)}) alış tarihinden önce kalıyor.`;
    const read = tryParseMoneyText(amount);
    if (!read.ok) return read.message;
  }
  return null;
}

/**
 * Spreading a null `event` adds nothing, so a machine without an event is sent without the three
 * event keys.
 */
export const machineRequest = ({
  description,
  kind,
  amount,
  purchaseDate,
  invoiceNo,
  inList,
  event,
}: MachineRow) => ({
  description,
  kind,
  amountMinor: moneyTextToMinor(amount),
  purchaseDate,
  invoiceNo,
  inList,
  ...event,
});

interface Props {
  rows: readonly MachineRow[];
  /**
   * Receives the complete new list, not just the row that changed.
   */
  onChange(rows: readonly MachineRow[]): void;
  error: string | null | undefined;
}

/** The machines that are saved with a result, so that their holding years are watched. */
export function MachineRows({ rows, onChange, error }: Props) {
  // Finds the row by key, not by position, so removing another row cannot redirect an edit. The
  // other rows keep their identity, and the values without an input survive because the change is
  // spread over the old row.
  const edit = (key: number, change: Partial<MachineRow>) =>
    onChange(rows.map((row) => (row.key === key ? { ...row, ...change } : row)));
  // When `chosenOf` yields nothing for the picked text, the row keeps its current kind. The error
  // is worked out by the caller and shown beneath the rows.
  return (
    <Card
      title="Makine ve teçhizat kalemleri (izleme için)"
      description="Sonucu kaydederken bu kalemler izlenir (13/m alımında üç takvim yılı): satış, devir ya da amaç dışı kullanım olayı kaydedildiğinde alıcıdan aranacak KDV gösterilir. Boş bırakırsanız izleme yapılamaz."
    >
      {!rows.length && <p className="text-muted text-sm">Henüz kalem eklenmedi.</p>}
      {rows.map(({ key, description, kind, amount, purchaseDate, event }) => (
        <div
          key={key}
          data-kdv-makine-satir=""
          className="grid items-end gap-3 sm:grid-cols-[2fr_1.4fr_1fr_10rem_auto]"
        >
          <TextField
            label="Kalem adı"
            value={description}
            hint={
              event?.eventKind
                ? `${MACHINE_EVENT_LABELS[event.eventKind]} · ${formatDate(event.eventDate)}; olay yeni kayda taşınır.`
                : undefined
            }
            onChange={(value) => edit(key, { description: value })}
          />
          <SelectField
            label="Kalem türü"
            value={kind}
            options={labelOptions(MACHINE_KIND_LABELS)}
            onChange={(value) => edit(key, { kind: chosenOf(MACHINE_KINDS, value) ?? kind })}
          />
          <MoneyField label="Bedel" value={amount} onChange={(value) => edit(key, { amount: value })} />
          <DateField
            label="Alış tarihi"
            value={purchaseDate}
            onChange={(value) => edit(key, { purchaseDate: value })}
          />
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label="Kalemi listeden çıkar"
            onClick={() => onChange(rows.filter((row) => row.key !== key))}
          >
            <Trash2Icon />
          </Button>
        </div>
      ))}
      {error && <Notice tone="warning">{error}</Notice>}
      <Button
        variant="outline"
        className="justify-self-start"
        data-kdv-makine-ekle=""
        onClick={() => onChange([...rows, machineRow()])}
      >
        <PlusIcon />
        Kalem ekle
      </Button>
    </Card>
  );
}
