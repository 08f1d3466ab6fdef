/*
 * Draws the plates as a table in which the user ticks what to approve. The rows hold no state:
 * ticks and permissions to override are read from the shared approval object and changed through
 * its tick and allow. Whether a row can be approved is already decided in the row itself.
 */
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Checkbox } from '#kit/primitives/choice.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { PlateApproval, PlateRow } from './use-plate-approval.ts';

/**
 * Typed over the possible results, so a new result without a label and tone does not compile.
 */
const SONUCLAR: Readonly<Record<PlateRow['sonuc'], { label: string; tone: Tone }>> = {
  eslesti: { label: 'Eşleşti', tone: 'success' },
  eslesmedi: { label: 'Eşleşmedi', tone: 'warning' },
  okunamadi: { label: 'Okunamadı', tone: 'danger' },
};

/**
 * The order must match the seven cells that Row writes; a column added or moved here has to change
 * there as well.
 */
const HEADERS = ['Onay', 'Dosya', 'Sonuç', 'Vergi no', 'Şirket', 'NACE önerisi', 'Not'];

/** Plates with the companies they belong to and the codes they propose. */
export function PlateRows({ approval }: { approval: PlateApproval }) {
  return (
    <PlainTable caption="Vergi levhaları" headers={HEADERS} className="[&_td]:align-top">
      {approval.rows.map((row) => (
        <Row key={row.key} row={row} approval={approval} />
      ))}
    </PlainTable>
  );
}

/**
 * One plate, with its match, its proposed code and what stands in the way. Only a target of the
 * kind 'sirket' is labelled a registered company; other targets are labelled as known to Zirve
 * alone. The conflict text and its override box appear together.
 */
function Row({ row, approval }: { row: PlateRow; approval: PlateApproval }) {
  const { key, dosyaAdi, sonuc, vkn, unvan, hedef, oneri, oncelikCelismesi } = row;
  // These are keyed by the row's key. The callback for the warnings has a key parameter of its own
  // that hides it, so nothing inside that callback may use key to mean the plate.
  const { secili, izinli, frozen, tick, allow } = approval;
  // The checkbox may report a third, undetermined state; comparing with true makes that count as
  // not ticked. The note shows one text: the reason for a failed reading or match comes before an
  // obstacle to approval, and that before a mere warning. When none is set the paragraph is empty
  // and hides itself, leaving no gap.
  return (
    <tr>
      <td>
        <Checkbox
          className="mt-0.5 block"
          aria-label={`${dosyaAdi} levhasını onaya ekle`}
          checked={secili.has(key)}
          disabled={!row.onaylanabilir || frozen}
          onCheckedChange={(state) => tick(key, state === true)}
        />
      </td>
      <td className="wrap-anywhere min-w-28">{dosyaAdi}</td>
      <td>
        <StatusBadge {...SONUCLAR[sonuc]} className="max-w-none" />
      </td>
      <td className="min-w-32">
        <span className="tabular-nums">{vkn ?? EMPTY_VALUE}</span>
        <div className="text-muted text-xs">{unvan}</div>
      </td>
      <td className="min-w-32">
        {hedef ? `${hedef.ad} (${hedef.tur === 'sirket' ? 'kayıtlı şirket' : 'yalnız Zirve'})` : EMPTY_VALUE}
      </td>
      <td>
        <span className="font-medium tabular-nums" title={oneri?.name ?? undefined}>
          {oneri?.code ?? EMPTY_VALUE}
        </span>
        <div className="whitespace-nowrap text-muted text-xs">{oneri?.confidenceLabel}</div>
      </td>
      <td className="w-[30%] space-y-1 text-xs">
        <p className="empty:hidden">{row.neden ?? row.onayEngeli ?? row.uyari}</p>
        {oneri?.warnings.map(
          eachText((warning, key) => (
            <p key={key} className="text-muted">
              {warning}
            </p>
          )),
        )}
        {oncelikCelismesi && (
          <>
            <p className="text-warning">{oncelikCelismesi}</p>
            <CheckField
              label="Yine de değiştirmek istiyorum"
              checked={izinli.has(key)}
              disabled={frozen}
              onChange={(allowed) => allow(key, allowed)}
            />
          </>
        )}
      </td>
    </tr>
  );
}
