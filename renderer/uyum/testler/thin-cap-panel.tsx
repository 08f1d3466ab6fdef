/*
 * Renders the two debt sections of the thin capitalisation test. One shows the outcome and figures
 * of the calculation together with the editable list of related parties; the other lists group
 * debts followed by their totals. Both receive finished results and do no arithmetic, and each
 * falls back to explanatory text when its result is not available.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { GroupDebtView, ThinCapView } from '#shared/contracts/uyum/tests.ts';
import { formatDate } from '#shared/text/dates.ts';
import { GROUP_DEBT_ROWS, thinCapRows } from '#shared/uyum/compliance/rows.ts';
import type { ThinCapOutcome } from '#shared/uyum/compliance/thin-cap.ts';
import { FigureCell, FigureRows, FigureTable } from '../../analiz/frame/figure-table.tsx';
import { ComplianceBadge, SmallList } from './parts.tsx';
import { RelatedParties } from './related-parties.tsx';

/**
 * An unknown expense effect gets the same danger tone as a confirmed one, so missing knowledge is
 * not shown as milder. The Record type makes an outcome without a tone a type error.
 */
const TONES: Readonly<Record<ThinCapOutcome, Tone>> = {
  BORC_YOK: 'success',
  KAPSAM_DISI: 'warning',
  KAPSAMDA_GIDER_ETKISI_YOK: 'info',
  KAPSAMDA_GIDER_ETKISI: 'danger',
  KAPSAMDA_ETKI_BILINMIYOR: 'danger',
  HESAPLANAMADI: 'neutral',
};

/**
 * The available flag selects between the figures and the reason for their absence. RelatedParties
 * stands outside that choice, so accounts can be marked even while there is no calculation to
 * show.
 */
export function ThinCapPanel({ detail, companyId }: { detail: ThinCapView; companyId: string }) {
  return (
    <section className="grid grid-cols-1 gap-2 border-t pt-3">
      <div className="flex items-center gap-2">
        <h3 className="font-semibold">Örtülü sermaye ayrıntısı (güncel)</h3>
        <StatusBadge tone={TONES[detail.outcome]} label={detail.outcomeLabel} />
      </div>
      {detail.available ? (
        <>
          <p>{detail.resultText}</p>
          <FigureTable caption="Örtülü sermaye hesabı" headers={['Kalem', 'Tutar']}>
            {thinCapRows(detail).map(({ label, value }) => (
              <tr key={label}>
                <th scope="row">{label}</th>
                <FigureCell value={value} />
              </tr>
            ))}
            <tr>
              <th scope="row">Gider etkisi</th>
              <td>{detail.expenseEffectLabel}</td>
            </tr>
          </FigureTable>
          <SmallList lines={detail.detail} />
          <p>Önerilen adım: {detail.action}</p>
        </>
      ) : (
        <Notice>{detail.reason}</Notice>
      )}
      <RelatedParties companyId={companyId} />
    </section>
  );
}

export function GroupDebtPanel({ section }: { section: GroupDebtView }) {
  // Each row definition pairs a label with the key of a section property. The totals are placed
  // after the entries in the table.
  const totals = GROUP_DEBT_ROWS.map(([label, key]) => ({ label, value: section[key] }));
  // The running number keeps labels distinct when two debts share date, reference and currency:
  // they begin with "1." and "2.". A null or undefined reference falls back to a general name, and
  // the amount shown is the counted one.
  const entries = section.entries.map(({ entryDate, reference, currency, counted }, index) => ({
    label: `${index + 1}. ${formatDate(entryDate)} · ${reference ?? 'Grup içi borç'} (${currency})`,
    value: counted,
  }));
  return (
    <section className="grid grid-cols-1 gap-2 border-t pt-3">
      <div className="flex items-center gap-2">
        <h3 className="font-semibold">Grup içi borçlar</h3>
        {section.available && <ComplianceBadge status={section.status} />}
      </div>
      <p>{section.text}</p>
      {section.available && <FigureRows caption="Grup içi borçlar" rows={[...entries, ...totals]} />}
      {section.available && <p className="text-muted text-xs">{section.note}</p>}
    </section>
  );
}
