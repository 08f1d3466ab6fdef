/*
 * Draws the result of one scan: four figures at the top, the spread of accounts over the risk
 * bands, then the highest-ranked accounts beside a table of classes against bands. ScanOverview
 * fetches nothing; it splits the summary from its props among the private components below. User
 * actions leave in two ways. A click on an account goes to the caller through onOpen, while a
 * click on a band is written to the URL filters, from which the pressed state of the buttons is
 * read back.
 */
import type { ReactNode } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { HesapRiskScan, HesapRiskSummary } from '#shared/contracts/denetim/hesap-risk.ts';
import { HESAPRISK_BAND_LABELS, HESAPRISK_BANDS } from '#shared/denetim/hesap-risk/scoring.ts';
import { formatInteger, formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { FigureTable } from '../frame/figure-table.tsx';
import { BantRozeti, scoreText } from './shared.tsx';

/**
 * Nearly all figures come from the summary; the scan is read only for its number of months and the
 * label of the previous period.
 */
interface Props {
  scan: HesapRiskScan;
  summary: HesapRiskSummary;
  onOpen(code: string): void;
}

export function ScanOverview({ scan, summary, onOpen }: Props) {
  // Score and band can each be empty: scoreText then gives a placeholder text, and the badge is
  // left out.
  const {
    score,
    band,
    accountCount,
    hitAccountCount,
    hitCount,
    missingRuleCount,
    ruleCount,
    outOfScopeRuleCount,
  } = summary;
  return (
    <>
      <div className="grid grid-cols-4 gap-3">
        <StatCard
          title="Hesap risk puanı"
          footer={`Ağırlık tabanı ${formatMoneyMinor(summary.weightBaseMinor)}`}
        >
          {scoreText(score)} {band && <BantRozeti band={band} />}
        </StatCard>
        <StatCard
          title="İsabetli hesap"
          footer={`${formatInteger(accountCount)} hesapta ${formatInteger(hitCount)} isabet`}
        >
          {formatInteger(hitAccountCount)}
        </StatCard>
        <StatCard
          title="Verisi eksik kural"
          footer={`${ruleCount} kuraldan ${outOfScopeRuleCount} tanesi kapsam dışı`}
        >
          {missingRuleCount}
        </StatCard>
        <StatCard
          title="Aktif toplamı"
          footer={`${scan.months} ay · önceki dönem: ${scan.previousLabel ?? 'yok'}`}
        >
          {formatMoneyMinor(summary.aktifMinor)}
        </StatCard>
      </div>
      <BandDistribution bands={summary.bands} />
      <div className="grid grid-cols-1 gap-3 xl:grid-cols-2">
        <Card title="En riskli hesaplar">
          <TopAccounts top={summary.top} onOpen={onOpen} />
        </Card>
        <Card title="Sınıflara göre dağılım">
          <ClassHeatTable rows={summary.classHeat} />
        </Card>
      </div>
    </>
  );
}

/**
 * The children land inside a paragraph, so pass text or inline elements; a block element there
 * would be invalid HTML.
 */
function StatCard({ title, footer, children }: { title: string; footer: string; children: ReactNode }) {
  return (
    <section className="grid content-start gap-1 rounded-lg border bg-surface p-3">
      <h2 className="text-muted text-xs">{title}</h2>
      <p className="flex flex-wrap items-center gap-2 font-semibold text-lg tabular-nums">{children}</p>
      <p className="text-pretty text-muted text-xs">{footer}</p>
    </section>
  );
}

/**
 * The buttons work as one switch over the URL filter bant, so at most one band is pressed, and the
 * choice is kept in the address rather than in component state.
 */
function BandDistribution({ bands }: Pick<HesapRiskSummary, 'bands'>) {
  const [filters, setFilters] = useUrlFilters();
  return (
    <fieldset aria-label="Bant dağılımı" className="flex flex-wrap gap-2">
      {bands.map(({ band, count, balanceShare }) => {
        // With bant at ORTA, a click on ORTA clears the filter and a click on YUKSEK replaces it.
        // The other filters are spread into the new value so that they survive the click.
        const pressed = filters.bant === band;
        return (
          <Button
            key={band}
            variant="outline"
            aria-pressed={pressed}
            className={pressed ? 'ring-2' : undefined}
            onClick={() => setFilters({ ...filters, bant: pressed ? undefined : band })}
          >
            <BantRozeti band={band} />
            {formatInteger(count)} hesap · {formatPercent(balanceShare)}
          </Button>
        );
      })}
    </fieldset>
  );
}

/**
 * Used only for counts above zero; a zero is muted whatever its band. YUKSEK and KRITIK look the
 * same here, so the column header has to tell them apart.
 */
const HEAT = {
  TEMIZ: '',
  DUSUK: 'font-semibold',
  ORTA: 'font-semibold text-warning',
  YUKSEK: 'font-semibold text-danger',
  KRITIK: 'font-semibold text-danger',
} as const;

/**
 * Header and cells both run over HESAPRISK_BANDS, which keeps each count under its own label; a
 * new band needs an entry in HEAT as well.
 */
function ClassHeatTable({ rows }: { rows: HesapRiskSummary['classHeat'] }) {
  return (
    <FigureTable
      caption="Sınıf bazında bant sayıları"
      headers={['Sınıf', ...HESAPRISK_BANDS.map((band) => HESAPRISK_BAND_LABELS[band])]}
    >
      {rows.map(({ klass, label, counts }) => (
        <tr key={klass}>
          <th scope="row">
            {klass} {label}
          </th>
          {HESAPRISK_BANDS.map((band) => (
            <td key={band} className={counts[band] ? HEAT[band] : 'text-muted'}>
              {formatInteger(counts[band])}
            </td>
          ))}
        </tr>
      ))}
    </FigureTable>
  );
}

/**
 * The list keeps the order in which it arrives, and nothing is sorted or cut here. Each row
 * reports its account code to onOpen, not its name or position.
 */
function TopAccounts({ top, onOpen }: Pick<HesapRiskSummary, 'top'> & Pick<Props, 'onOpen'>) {
  // The text shown for an empty list says that no account was hit by a rule, so top may be empty
  // only when that is true.
  if (!top.length)
    return (
      <p className="text-muted text-sm">Kural isabeti olan hesap yok; tüm hesaplar “Temiz” banttadır.</p>
    );
  return (
    <ol className="grid grid-cols-1">
      {top.map(({ code, name, score, band }) => (
        <li key={code}>
          <Button variant="ghost" className="w-full" onClick={() => onOpen(code)}>
            <span className="min-w-0 flex-1 truncate text-left">
              {code} {name}
            </span>
            <span className="tabular-nums">{score}</span>
            <BantRozeti band={band} />
          </Button>
        </li>
      ))}
    </ol>
  );
}
