/*
 * Renders a calculation result in two parts: the figures that stand near the form and the details
 * that follow below. Both take the same result object and keep no state. The figures part decides
 * between a headline with its companions and a list of errors, while the details part hands
 * charts, tables, steps, notes, parameters and the journal to their own components. Figures share
 * one formatting helper, so the headline and the list agree.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { YevmiyeKarti } from '#kit/yevmiye/yevmiye-karti.tsx';
import {
  FIGURE_DECIMALS,
  type HesapFigure,
  type HesapSonuc,
  headlineOf,
  UNVERIFIED_NOTE,
} from '#shared/karar/hesap/result.ts';
import { CardSection, NoteList, Notice } from '../../form/fields.tsx';
import { ParameterList } from './parameter-list.tsx';
import { type ExportFrame, ResultChart, ResultTable } from './result-table.tsx';

/**
 * Spread into both KpiCard and Figure. A figure without a currency is given TRY, and the decimals
 * follow from the format alone.
 */
export const figureDisplay = ({ format, currency }: Pick<HesapFigure, 'format' | 'currency'>) => ({
  format,
  currency: currency ?? 'TRY',
  decimals: FIGURE_DECIMALS[format],
});

export function StaleNotice() {
  return (
    <Notice tone="warning">
      Girdiler değişti; gösterilen sonuç önceki girdilere aittir. Hesapla düğmesine basın.
    </Notice>
  );
}

/** What stands beside the form: the headline, then the other figures. */
export function ResultFigures({ result }: { result: HesapSonuc }) {
  const headline = headlineOf(result);
  // Without a headline there are no figures to show, so the errors take the whole place and the
  // warnings are left out.
  if (!headline) return <NoteList tone="danger" notes={result.errors} />;
  // The list is drawn for more than one figure, which avoids an empty frame under a lone headline.
  // The filter compares by identity, so it drops the headline only if headlineOf returns the very
  // object held in result.figures. The unverified note is appended to the warnings at display
  // time.
  return (
    <>
      <KpiCard
        title={headline.label}
        value={headline.figure}
        subtitle={headline.hint}
        {...figureDisplay(headline)}
      />
      {result.figures.length > 1 && (
        <dl className="divide-y rounded-lg border bg-surface px-4">
          {result.figures
            .filter((entry) => entry !== headline)
            .map((entry) => (
              <div key={entry.key} className="flex items-center justify-between gap-3 py-2">
                <dt className="min-w-0">
                  {entry.label}
                  {entry.hint && <span className="block text-muted text-xs">{entry.hint}</span>}
                </dt>
                <dd className="shrink-0 font-medium">
                  <Figure value={entry.figure} {...figureDisplay(entry)} />
                </dd>
              </div>
            ))}
        </dl>
      )}
      <NoteList
        tone="warning"
        notes={[...result.warnings, ...(result.unverified ? [UNVERIFIED_NOTE] : [])]}
      />
    </>
  );
}

/**
 * The rest parameter gathers pageTitle, scopeText and companyId. Tables need all three for their
 * export, while the journal card takes just the company.
 */
export function ResultDetails({ result, ...frame }: ExportFrame & { result: HesapSonuc }) {
  // Empty steps hide their card. They are keyed by position because two steps may have the same
  // text.
  const { charts, tables, steps, notes, journal, disclaimer } = result;
  return (
    <>
      {charts.map((chart) => (
        <ResultChart key={chart.key} chart={chart} />
      ))}
      {tables.map((table) => (
        <ResultTable key={table.key} table={table} {...frame} />
      ))}
      {steps.length > 0 && (
        <CardSection title="Nasıl hesaplandı?" description="Formül satırları; sayılar tr-TR biçimindedir.">
          <ol className="grid list-decimal gap-1 pl-5 tabular-nums [overflow-wrap:anywhere]">
            {[...steps.entries()].map(([position, step]) => (
              <li key={position}>{step}</li>
            ))}
          </ol>
        </CardSection>
      )}
      <NoteList notes={notes} />
      <ParameterList result={result} />
      <YevmiyeKarti journal={journal} companyId={frame.companyId} />
      <Disclaimer text={disclaimer} />
    </>
  );
}
