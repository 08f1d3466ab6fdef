/*
 * Lays out one calculated wage incentive for reading: the withholding tax result, the premium
 * support, the overlap with grants and the workings behind them. WageResult takes the finished
 * result apart and passes its figures to cards, while Workings joins the steps and legal values of
 * the two calculations into one account. Nothing is recalculated here, so what is shown is what
 * the result carries. Problems come first and the workings last.
 */
import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { MissingParameters, UsedParameters } from '#kit/figures/parameter-uses.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { missingParameterMessage } from '#shared/bordro/calculation.ts';
import type { ArgeTesvikSonucu } from '#shared/contracts/tesvik/personel/views.ts';
import { mergeSummaries } from '#shared/parametre/uses.ts';
import { WITHHOLDING_LABELS } from '#shared/tesvik/personel/wage.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { ResultCard, type ResultRow } from '../../uyum/bordro/cerceve/result-card.tsx';

/**
 * Keyed by the contract's eligibility type, so a new outcome without a look here fails type
 * checking. Missing information is a warning of its own and is not shown as a failed condition.
 */
const ELIGIBILITY: Readonly<
  Record<ArgeTesvikSonucu['premium']['eligibility'], { tone: Tone; label: string }>
> = {
  uygun: { tone: 'success', label: 'Koşullar sağlanıyor' },
  'uygun-degil': { tone: 'danger', label: 'Koşul sağlanmıyor' },
  'bilgi-eksik': { tone: 'warning', label: 'Bilgi eksik' },
};

/**
 * The label table decides which rows can exist; withholding must carry a figure under each of
 * these names, or row below does not compile.
 */
type Field = keyof typeof WITHHOLDING_LABELS;

/**
 * Withholding errors and warnings share one list in the warning tone, errors first. In the grant
 * card a null amount reads "tutarı belirsiz", whereas 0 is a known amount and is printed as money.
 */
export function WageResult({ result }: { result: ArgeTesvikSonucu }) {
  const { withholding, premium, grant, quotaNotes } = result;
  // Pairs a label with the figure of the same name, so the two cannot be mixed up. The look is
  // spread last and adds emphasis, a minus sign or a hint to a single row.
  const row = (field: Field, look?: Partial<ResultRow>): ResultRow => ({
    label: WITHHOLDING_LABELS[field],
    figure: withholding[field],
    ...look,
  });
  // Without a rate value the tax basis row simply has no hint. The alternatives are other possible
  // rates, each with the tax it would cancel; their table appears only when there are some, and
  // its rows are keyed by the rate, so each rate should occur once.
  const { rate, alternatives, period } = withholding;
  return (
    <>
      <NoteList tone="warning" notes={[...withholding.errors, ...withholding.warnings]} />
      <ResultCard
        title={`Gelir vergisi stopajı teşviki · ${formatMonth(period)}`}
        description={withholding.rateBasis}
        headline={row('withholdingIncentive')}
        rows={[
          row('coveredWage'),
          row('ceilingAmount'),
          row('cappedWage', { strong: true }),
          row('computedTax'),
          row('minimumWageExemption', { negative: true }),
          row('taxBasis', { hint: rate.value ? `Terkin oranı ${formatPercent(rate.value, 0)}` : undefined }),
          row('normalTax'),
          row('taxAfterIncentive', { strong: true }),
          row('extraStampBenefit'),
        ]}
      />
      {alternatives.length > 0 && (
        <PlainTable caption="Olası terkin oranları" headers={['Olası oran', 'Terkin edilecek vergi']}>
          {alternatives.map((possible) => (
            <tr key={possible.rate.value}>
              <th scope="row">{formatPercent(possible.rate.value, 0)}</th>
              <td>
                <Figure value={possible.incentive} format="money" align="left" />
              </td>
            </tr>
          ))}
        </PlainTable>
      )}
      <ResultCard
        title="05746 prim desteği"
        description={<StatusBadge {...ELIGIBILITY[premium.eligibility]} />}
        headline={{ label: 'İşveren hissesinden karşılanan', figure: premium.support }}
        rows={[]}
      />
      <NoteList notes={[...premium.notes, premium.order, premium.validity, ...quotaNotes]} />
      <Card title="Hibe ile çakışma">
        <p className="text-sm">{grant.message}</p>
        {grant.items.map(({ supportId, supportTitle, allocatedMinor }) => (
          <p key={supportId} className="text-sm">
            {supportTitle}: {allocatedMinor === null ? 'tutarı belirsiz' : formatMoneyMinor(allocatedMinor)}
          </p>
        ))}
      </Card>
      <Workings result={result} />
    </>
  );
}

/**
 * Steps of the withholding calculation come before those of the premium and are numbered as one
 * list.
 */
function Workings({ result: { withholding, premium } }: { result: ArgeTesvikSonucu }) {
  // Both calculations report the parameters they used and those they lacked; merging gives one
  // list of each instead of a pair per calculation.
  const { parameters, missingParameters } = mergeSummaries(withholding, premium);
  return (
    <>
      <Ayrinti baslik="Hesap adımları" acik>
        <ol className="grid list-decimal gap-1 pl-5 text-sm">
          {[...withholding.steps, ...premium.steps].map(eachText((step, key) => <li key={key}>{step}</li>))}
        </ol>
      </Ayrinti>
      <MissingParameters
        missing={missingParameters.map((missing) => ({
          code: missing.code,
          note: missingParameterMessage(missing),
        }))}
      />
      <Ayrinti baslik="Yasal değerler">
        <UsedParameters used={parameters} />
      </Ayrinti>
    </>
  );
}
