/*
 * A table in which the user types account balances and turns them into a draft. The rows live in
 * `useTypedBalances`, and typing, pasting, adding rows and changing the period or scale all pass
 * through `type`, which stores the rows together with the place they belong to. Sending takes the
 * filled rows, along with the company, the period, the scale and the wizard's id. A created draft
 * clears the table before the caller is told.
 */
import { PlusIcon } from 'lucide-react';
import { withPastedCells } from '#kit/fields/cell-paste.ts';
import { CellInput } from '#kit/fields/controlled-fields.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { TrialBalanceSummary } from '#shared/contracts/belge/analiz-yukleme.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { formatInteger } from '#shared/text/display.ts';
import { parseAmount } from '#shared/text/number-cell.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { PlaceFields } from './place-fields.tsx';
import {
  blankRow,
  blankRows,
  FIELDS,
  type Field,
  isFilled,
  type TypedPlace,
  type TypedRow,
  useTypedBalances,
} from './typed-rows.ts';
import type { TrialBalanceUpload } from './use-trial-balance-upload.ts';

const LABELS: Readonly<Record<Field, string>> = {
  accountCode: 'Hesap kodu',
  accountName: 'Hesap adı',
  debit: 'Borç bakiyesi',
  credit: 'Alacak bakiyesi',
};
/**
 * Longest text per cell. The first two match the limits of the line form, where a draft line is
 * corrected later.
 */
const LONGEST: Readonly<Record<Field, number>> = {
  accountCode: 40,
  accountName: 160,
  debit: 60,
  credit: 60,
};

const WIDTHS: Readonly<Record<Field, string>> = {
  accountCode: 'w-28',
  accountName: '',
  debit: 'w-44',
  credit: 'w-44',
};

interface Props {
  companyId: string;
  upload: TrialBalanceUpload;
  onCreated(draft: TrialBalanceSummary): void;
}

/** A trial balance typed by hand. */
export function ManualEntry({ companyId, upload, onCreated }: Props) {
  // `keep` stores each edit, while `begin` is used once a draft exists, to start afresh.
  const [{ rows }, keep, { begin }] = useTypedBalances();
  const { periodId, scale } = upload.selection;
  // A place is stored just while some row is filled; with blank rows it is null, so an untouched
  // table is tied to no period. The default is the current selection, and a caller that is about
  // to change the selection must pass the new place itself.
  const type = (typed: readonly TypedRow[], place: TypedPlace = { periodId, scale }) =>
    keep({ rows: typed, place: typed.some(isFilled) ? place : null });
  const create = useApiMutation('analizYukleme.elleGiris', {
    onSuccess(draft) {
      notifySuccess(
        `Taslak mizan oluşturuldu: ${formatInteger(draft.rowCount)} satır. Önizleme ve kontrol adımlarıyla devam edin.`,
      );
      // Runs first so that the sent rows are gone by the time the caller moves on. After a failure
      // it does not run, and the typed rows stay for another try.
      begin({ rows: blankRows(0), place: null });
      onCreated(draft);
    },
    onError: notifyError,
  });
  // Blank rows stay in the table but are neither sent nor counted.
  const filled = rows.filter(isFilled);

  // Finds the row by its key, not its position, and copies that row alone; the others keep their
  // identity.
  const change = (key: number, field: Field, value: string) =>
    type(rows.map((row) => (row.key === key ? { ...row, [field]: value } : row)));
  // Does nothing without a period, which also narrows `periodId` for the call. Code and name are
  // trimmed, but the amounts go as typed. The total row, in contrast, parses them and counts a
  // cell that `parseAmount` returns null for as zero: 100 beside such a cell still adds up to 100.
  const send = () =>
    periodId &&
    create.mutate({
      companyId,
      periodId,
      scale,
      wizardId: upload.wizardId,
      rows: filled.map(({ accountCode, accountName, debit, credit }) => ({
        accountCode: accountCode.trim(),
        accountName: accountName.trim(),
        debit,
        credit,
      })),
    });

  // The first obstacle wins: a request under way, then a missing period, then an empty table. Null
  // enables the button.
  const refusal = () => {
    if (create.isPending) return 'Taslak oluşturuluyor…';
    if (!periodId) return 'Dönem seçin.';
    return filled.length ? null : 'En az bir hesap yazın.';
  };
  return (
    <div className="grid gap-5">
      <PlaceFields
        upload={{
          ...upload,
          // Wraps the upload's own setter. `next` is passed on explicitly because
          // `upload.selection` still holds the old period and scale at this point; the default
          // place would store the typed rows under those.
          async setSelection(next) {
            type(rows, next);
            await upload.setSelection(next);
          },
        }}
      />
      <PlainTable
        caption="Hesap bakiyeleri"
        headers={FIELDS.map((field) => LABELS[field])}
        className="[&_td]:py-1! [&_th:nth-child(n+3)]:text-right"
      >
        {rows.map((row, index) => (
          <tr key={row.key}>
            {FIELDS.map((field) => (
              <td key={field} className={WIDTHS[field]}>
                <CellInput
                  label={`${index + 1}. satır, ${LABELS[field]}`}
                  value={row[field]}
                  maxLength={LONGEST[field]}
                  mono={field === 'accountCode'}
                  numeric={field === 'debit' || field === 'credit'}
                  onChange={(value) => change(row.key, field, value)}
                  onCells={(cells) =>
                    type(withPastedCells(rows, cells, { fields: FIELDS, index, field, blank: blankRow }))
                  }
                />
              </td>
            ))}
          </tr>
        ))}
        <tr className="bg-sunken font-semibold">
          <td colSpan={2}>Toplam</td>
          {(['debit', 'credit'] as const).map((side) => (
            <td key={side}>
              <MoneyCell
                amount={sumOf(rows, (row) => parseAmount(row[side]) ?? ZERO)}
                className="py-1 pr-2"
              />
            </td>
          ))}
        </tr>
      </PlainTable>
      <div className="flex flex-wrap justify-between gap-2">
        <Button variant="outline" onClick={() => type([...rows, ...blankRows(rows.length)])}>
          <PlusIcon />
          Satır ekle
        </Button>
        <ActionButton permission="import" module="analiz" disabledReason={refusal()} onClick={send}>
          Taslak oluştur
        </ActionButton>
      </div>
    </div>
  );
}
