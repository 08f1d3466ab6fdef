/*
 * Renders the first three wizard steps: choosing the file, confirming the company with a default
 * currency, and matching the file's columns to the fields of the spec. What the user enters goes
 * into the state of `useImport`, which reads the rows anew from it. Beyond that, the steps keep
 * just the file input's ref and the header row number as typed.
 */
import { FileUpIcon } from 'lucide-react';
import { useId, useRef, useState } from 'react';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { NumberField } from '#kit/fields/typed-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { MappingConfidence } from '#shared/belge/imports/mapping.ts';
import { cellText } from '#shared/sheets/sheet.ts';
import { wholeNumberOf } from '#shared/text/whole-number.ts';
import type { Import } from './use-import.ts';

interface Props {
  state: Import;
}

/**
 * The button uses the caller's own picker where there is one and otherwise clicks the hidden
 * input. Neither way throws on an unreadable file: `startFrom` catches the error and it arrives
 * here as `fileError`.
 */
export function FileStep({ state: { file, fileError, chooseFile, pickFile } }: Props) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <div className="grid justify-items-start gap-4">
      <p className="max-w-prose text-muted">
        Sütun başlıkları olan bir CSV dosyası seçin. Dosya önce denetlenir; son adıma kadar hiçbir kayıt
        yazılmaz.
      </p>
      <Button
        variant={file ? 'outline' : 'default'}
        onClick={() => (pickFile ? void pickFile() : input.current?.click())}
      >
        <FileUpIcon />
        {file ? 'Başka dosya seç' : 'Dosya seç'}
      </Button>
      <input
        ref={input}
        type="file"
        accept=".csv,.txt"
        aria-label="CSV dosyası"
        className="hidden"
        onChange={({ target }) => {
          const chosen = target.files?.[0];
          // The same file may be chosen again after it was corrected.
          if (chosen) void chooseFile(chosen).finally(() => (target.value = ''));
        }}
      />
      {fileError && <Notice tone="danger">{fileError}</Notice>}
    </div>
  );
}

/**
 * Company and period are shown, not chosen, here. The currency is stored as typed and turned to
 * capitals when the run is prepared; changing it makes the rows be read again.
 */
export function TargetStep({
  state: { currency, setCurrency },
  companyLabel,
  periodLabel,
}: Props & { companyLabel: string; periodLabel: string }) {
  return (
    <div className="grid gap-4">
      <p>
        Satırlar <strong>{companyLabel}</strong> şirketine aktarılacak ({periodLabel}).
      </p>
      <TextField
        className="max-w-60"
        label="Para birimi"
        maxLength={3}
        value={currency}
        onChange={setCurrency}
        hint="Kendi para birimi yazmayan satırlar için."
      />
    </div>
  );
}

/**
 * Covers suggested columns only. A column the user picked has null as its confidence and gets no
 * badge.
 */
const CONFIDENCE_LOOK: Readonly<Record<MappingConfidence, { tone: 'success' | 'warning'; label: string }>> = {
  tam: { tone: 'success', label: 'Önerildi' },
  benzer: { tone: 'warning', label: 'Benzer başlık, kontrol edin' },
};
/**
 * Value of the option for no column, among options whose values are column indexes as text, such
 * as '0'. It is turned back into null before it reaches the mapping.
 */
const NOT_MAPPED = 'yok';

export function MappingStep({ state }: Props) {
  const { spec, headerRow, setHeaderRowNo, headerCells, mapping, confidence, mapColumn } = state;
  const id = useId();
  // The text is kept apart from the state so that the field can be empty or half typed. It starts
  // from the zero-based index plus one: header row 0 is shown as 1.
  const [typedRow, setTypedRow] = useState(String(headerRow + 1));
  // Options go by position, not by title, so two columns with the same title stay apart. An
  // untitled one is named by its place: index 2 becomes the 3rd column.
  const options = [
    { value: NOT_MAPPED, label: 'Eşleme yok' },
    ...headerCells.map((cell, index) => ({
      value: String(index),
      label: cellText(cell) || `(başlıksız ${index + 1}. sütun)`,
    })),
  ];
  return (
    <div className="grid gap-4">
      <NumberField
        className="max-w-40"
        label="Başlık satırı"
        min={1}
        value={typedRow}
        onChange={(text) => {
          setTypedRow(text);
          const rowNo = wholeNumberOf(text);
          // An empty, unreadable or zero entry leaves the header row as it was. A valid one
          // suggests the whole mapping afresh, which replaces columns the user had picked by hand.
          if (rowNo) setHeaderRowNo(rowNo);
        }}
      />
      <PlainTable caption="Sütun eşlemesi" headers={['Alan', 'Dosyadaki sütun', '']}>
        {spec.columns.map(({ key, label, required }) => {
          const sure = confidence[key];
          // A field missing from the mapping and one set to null both count as not mapped.
          const index = mapping[key] ?? null;
          return (
            <tr key={key}>
              <th scope="row">
                {label}
                {required && ' *'}
              </th>
              <td className="w-1/2">
                <OptionSelect
                  id={`${id}-${key}`}
                  label={label}
                  size="sm"
                  value={index === null ? '' : String(index)}
                  options={options}
                  onChange={(value) => mapColumn(key, value === NOT_MAPPED ? null : Number(value))}
                />
              </td>
              <td>{sure && <StatusBadge {...CONFIDENCE_LOOK[sure]} />}</td>
            </tr>
          );
        })}
      </PlainTable>
    </div>
  );
}
