/*
 * Sums up one file for reading: rate, cap and expected support as key figures, then the file's
 * dates and references, the catalogue tier and the programme card. Everything is derived from the
 * view at render; there is no state and no action. Missing values are carried as null or false up
 * to the point of display, so that an absent cap or date isn't mistaken for a zero or an empty
 * entry.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import type { TkdDetay } from '#shared/contracts/tesvik/tubitak/views.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { ProgramBaglamiKarti } from '../dosya/program-card.tsx';
import type { TabProps } from './tab.ts';

/**
 * Hands null back unchanged, which lets the joined lines below drop it with filter(Boolean).
 */
const day = (date: string | null) => date && formatDate(date);

/**
 * Wraps a plain string in the figure shape that KpiCard takes. Null becomes 'eksik', anything else
 * 'kesin', so even a cap of zero counts as known.
 */
const known = (value: string | null, unit: 'oran' | 'para', note: string) =>
  ({ value, status: value === null ? 'eksik' : 'kesin', sources: [], unit, note }) as const;

export function SummaryTab({ view }: TabProps) {
  const { rate, expectedSupport, file } = view;
  // Null is kept apart before the conversion, so a programme without a cap reaches known() as
  // missing.
  const cap = rate.capMinor === null ? null : fromMinor(rate.capMinor).toString();
  return (
    <div className="grid grid-cols-1 gap-4">
      <KpiGrid className="grid-cols-3 gap-3">
        <KpiCard
          title="Destek oranı"
          value={known(rate.rateText, 'oran', rate.note)}
          format="percent"
          subtitle={rate.originLabel}
        />
        <KpiCard title="Proje başına tavan" value={known(cap, 'para', 'Tavan yazılmamış.')} />
        <KpiCard
          title="Beklenen destek"
          value={expectedSupport}
          subtitle="Geçerli bütçe × oran; hak edilen tutar karar yazısından girilir."
        />
      </KpiGrid>
      <div className="grid grid-cols-1 items-start gap-4 lg:grid-cols-2">
        <Card title="Dosya">
          <FactList
            items={{
              'Ön kayıt': day(file.preRegisteredOn),
              'Kuruluş ön onayı': day(file.entityPreApprovalOn),
              Başvuru: [day(file.submittedOn), file.submissionRef].filter(Boolean).join(' · '),
              'İmzalı belgeler': day(file.signedDocsOn),
              'Karar yazısı': [day(file.decisionDate), file.decisionRef].filter(Boolean).join(' · '),
              Sözleşme: [day(file.contractDate), file.contractNo].filter(Boolean).join(' · '),
              'Dondurulan oran': file.frozenRateText && frozenText(file),
              'İzleme sonu': day(file.followUpUntil),
            }}
          />
        </Card>
        <TierCard tier={view.tier} />
      </div>
      <ProgramBaglamiKarti program={view.program} />
    </div>
  );
}

/**
 * Joins what was frozen with the rate. The cap and ordinal are tested against null, and whatever
 * is absent leaves no stray separator: with no cap and ordinal 2, the rate is followed directly by
 * "2. proje".
 */
const frozenText = ({ frozenRateText, frozenCapMinor, frozenOn, frozenOrdinal }: TkdDetay['file']) =>
  [
    formatPercent(frozenRateText, 2),
    frozenCapMinor !== null && `tavan ${formatMoneyMinor(frozenCapMinor)}`,
    frozenOrdinal !== null && `${frozenOrdinal}. proje`,
    day(frozenOn),
  ]
    .filter(Boolean)
    .join(' · ');

/** Which of the company's projects this is, and why others don't count. */
function TierCard({ tier }: Pick<TkdDetay, 'tier'>) {
  // Without a tier the card is left out altogether.
  if (!tier) return null;
  const { ordinal, ordinalRange, counted, skipped, unknown, reason, ruleLabel, rate } = tier;
  // A range wins over a single ordinal: min 2 and max 3 give "2–3.", while ordinal 2 alone gives
  // "2.".
  const place = ordinalRange ? `${ordinalRange.min}–${ordinalRange.max}.` : ordinal && `${ordinal}.`;
  // Projects in unknown and skipped each get a row of their own with the reason, the unknown ones
  // first; counted projects share one line.
  return (
    <Card title="Katalogdaki kademe" description={reason ?? undefined}>
      <FactList
        items={{
          'Program sürümü': ruleLabel,
          'Projenin sırası': place,
          'Kademe oranı': rate.value && formatPercent(rate.value, 2),
          'Sayılan projeler': counted.map(({ label }) => label).join(', '),
          ...Object.fromEntries([...unknown, ...skipped].map((prior) => [prior.label, prior.reason])),
        }}
      />
    </Card>
  );
}
