/*
 * Shows a judged firm card as a table, with the company's value, the source's value and a status
 * for each field. It keeps no state: the ticks come in through `chosen`, and a click only reports
 * the field's key to the owner. Just the fields judged different can be ticked.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Checkbox } from '#kit/primitives/choice.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { FirmFieldJudgement, FirmFieldStatus } from '#shared/sirket/companies/firm-info.ts';
import type { CompanySourceField } from '#shared/sirket/companies/source-fields.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';

/**
 * Typed as a full record, so a status added to FirmFieldStatus doesn't compile until it has a
 * label and a tone here.
 */
const STATUS_LOOKS: Readonly<Record<FirmFieldStatus, { label: string; tone: Tone }>> = {
  bulunamadi: { label: 'Kaynakta yok', tone: 'neutral' },
  bos: { label: 'Kaynakta boş', tone: 'neutral' },
  gecersiz: { label: 'Geçersiz', tone: 'warning' },
  ayni: { label: 'Aynı', tone: 'success' },
  farkli: { label: 'Farklı', tone: 'info' },
};

interface Props {
  fields: readonly FirmFieldJudgement[];
  /**
   * Keys of the ticked fields. The owner must pass a new set after each toggle for the table to
   * show it.
   */
  chosen: ReadonlySet<CompanySourceField>;
  onToggle(key: CompanySourceField): void;
}

/** The company card beside the firm card; what differs can be chosen. */
export const FirmFieldTable = ({ fields, chosen, onToggle }: Props) => (
  <PlainTable
    caption="Şirket kartı ile kaynağın karşılaştırması"
    headers={['Güncelle', 'Alan', 'Şirkette', 'Kaynakta', 'Durum']}
  >
    {fields.map(({ key, label, current, source, column, status, message }) => {
      // Decides both the checkbox and its tooltip. A field with the status 'ayni' or 'gecersiz',
      // for example, has a disabled box, and hovering over the cell gives the judgement's message
      // instead of the invitation to update. The values on either side fall back to EMPTY_VALUE
      // only when they are null or undefined.
      const differs = status === 'farkli';
      return (
        <tr key={key}>
          <td title={differs ? `${label} alanını kaynaktaki değerle güncelle.` : message}>
            <Checkbox
              className="block"
              aria-label={`${label} alanını güncelle`}
              checked={chosen.has(key)}
              disabled={!differs}
              onCheckedChange={() => onToggle(key)}
            />
          </td>
          <th scope="row">{label}</th>
          <td className="break-words">{current ?? EMPTY_VALUE}</td>
          <td className="break-words">{source ?? EMPTY_VALUE}</td>
          <td title={message}>
            <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
              <StatusBadge {...STATUS_LOOKS[status]} description={message} />
              {column && <span className="text-muted text-xs">{column}</span>}
            </span>
          </td>
        </tr>
      );
    })}
  </PlainTable>
);
