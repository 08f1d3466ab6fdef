// The parts of the negotiation file that rest on an analysis.
import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { BandBadge } from '#renderer/analiz/frame/band-badge.tsx';
import { KatalogOranAdi } from '#renderer/analiz/oran/oran-adi.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { stressText } from '#shared/banka/gorusme/texts.ts';
import { COVENANT_RESULT_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import { shortNumber } from '#shared/banka/rating/texts.ts';
import type { BankFile } from '#shared/contracts/banka/gorusme.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { ResultBadge } from '../kovenant/last-measurement.tsx';
import { FileSection } from './section.tsx';

/**
 * Row types are read from the file's contract by the name of the list, so they follow it when a
 * field changes.
 */
type RowOf<Part extends 'improvements' | 'models' | 'ratios' | 'covenants'> = BankFile[Part][number];
/**
 * The company and the analysis run on which the shown file rests. Both the ratio names and the
 * saving of covenant measurements need the pair.
 */
type Scope = { companyId: string; runId: string };

const component = columnsOf<BankFile['prep']['components'][number]>();
/**
 * These columns need neither company nor run, so they are built once, outside the component. A
 * null score shows the waiting text, while a score of 0 still counts as measured and is shown
 * against its maximum. Parts that couldn't be measured follow the rule: with A and B lacking, the
 * cell reads the rule and then "Ölçülemeyen: A, B."
 */
const COMPONENT_COLUMNS = [
  component.text('Bileşen', (row) => row.label),
  component.text(
    'Puan',
    ({ score, max }) => (score === null ? BILGI_BEKLENIYOR : `${shortNumber(score)} / ${max}`),
    { align: 'right' },
  ),
  component.text(
    'Kural',
    ({ rule, lacking }) => (lacking.length ? `${rule} Ölçülemeyen: ${lacking.join(', ')}.` : rule),
    { wrap: true, maxWidth: 'none' },
  ),
];

const outcome = columnsOf<BankFile['stress']['outcomes'][number]>();
const STRESS_COLUMNS = [
  outcome.text('Senaryo', (row) => row.name, { wrap: true }),
  outcome.text('Sonuç', stressText, { wrap: true, maxWidth: 'none' }),
];

/**
 * The two ratio tables keep the name under different fields, `title` and `name`, so the caller
 * says how to read it; the code is common to both. The plain name stays the column's text, and the
 * cell wraps that same name in the catalogue component, which also gets company and run.
 */
function ratioColumn<Row extends { code: string }>(nameOf: (row: Row) => string, scope: Scope) {
  return {
    ...columnsOf<Row>().text('Oran', nameOf),
    // Stands after the spread, so that it replaces any cell the text column brings along.
    cell: (row: Row) => (
      <KatalogOranAdi code={row.code} {...scope}>
        {nameOf(row)}
      </KatalogOranAdi>
    ),
  };
}

/**
 * The full view of one model: its figure, its parts and its rule. A model without a zone gets no
 * badge. Part labels serve as keys and so must differ within a model. A part whose text is null or
 * undefined shows the waiting text.
 */
function ModelCard({ model: { name, figure, zone, rule, parts } }: { model: RowOf<'models'> }) {
  return (
    <Card title={name} actions={zone && <StatusBadge {...zone} />} className="gap-2">
      <Figure value={figure} align="left" className="font-semibold text-xl" />
      <dl className="grid gap-1 text-sm">
        {parts.map(({ label, text }) => (
          <div key={label} className="flex justify-between gap-4">
            <dt className="text-muted">{label}</dt>
            <dd className="whitespace-nowrap tabular-nums">{text ?? BILGI_BEKLENIYOR}</dd>
          </div>
        ))}
      </dl>
      <p className="text-muted text-xs">{rule}</p>
    </Card>
  );
}

function Covenants({ rows, scope }: { rows: BankFile['covenants']; scope: Scope }) {
  const column = columnsOf<RowOf<'covenants'>>();
  // With 3 saved and 2 skipped the message reads "3 ölçüm kaydedildi; 2 ölçüm zaten kayıtlıydı.";
  // with none skipped it ends after the first part.
  const { mutate, isPending } = useApiMutation('gorusmeDosyasi.olcumKaydet', {
    onSuccess: ({ saved, skipped }) =>
      notifySuccess(`${saved} ölçüm kaydedildi${skipped ? `; ${skipped} ölçüm zaten kayıtlıydı` : ''}.`),
    onError: notifyError,
  });
  // The button sends the company and the run, not the rows on the screen. It is disabled while a
  // save is under way, so a second click can't start another, and with no rows it gives the
  // reason.
  return (
    <FileSection
      title="Kovenantlar"
      description="Bu analizin oranlarıyla ölçüldü."
      actions={
        <ActionButton
          variant="outline"
          size="sm"
          permission="create"
          module="banka"
          disabled={isPending}
          disabledReason={rows.length ? null : 'Ölçülecek aktif kovenant yok.'}
          onClick={() => mutate(scope)}
        >
          Kovenant ölçümlerini kaydet
        </ActionButton>
      }
      companyId={scope.companyId}
      rows={rows}
      idOf={(row) => row.id}
      emptyText="Aktif kovenant yok"
      columns={[
        column.text('Kovenant', (row) => row.name),
        column.text('Banka', (row) => row.bankName),
        column.text('Kural', (row) => row.rule),
        column.text('Değer', (row) => row.valueText, { align: 'right', givesWay: false }),
        {
          ...column.text('Sonuç', (row) => COVENANT_RESULT_LABELS[row.result], { givesWay: false }),
          // Changes what is drawn; the column's text remains the label of the result.
          cell: (row) => <ResultBadge result={row.result} />,
        },
        column.text('Not', (row) => row.note, { wrap: true }),
      ]}
    />
  );
}

/**
 * Lays out what can be shown once there is an analysis run, which the caller has to make sure of.
 * Each model appears twice: in brief beside the preparation score, and further down as a card with
 * its parts. Both places use the model's name as key, so names must differ within a file.
 */
export function Assessment({
  file: { prep, improvements, models, ratios, covenants, stress },
  scope,
}: {
  file: BankFile;
  scope: Scope;
}) {
  // Built here and not beside the constant columns, because the lists they feed also hold a ratio
  // column that needs the scope.
  const improvement = columnsOf<RowOf<'improvements'>>();
  const ratio = columnsOf<RowOf<'ratios'>>();
  const { companyId } = scope;
  // Rows are handed on in the order the file gives them. The text under the improvements promises
  // the most rewarding ratio first, so that order has to exist before the file arrives here.
  return (
    <>
      <div className="grid grid-cols-3 gap-4">
        <KpiCard
          title="Hazırlık (PREP) skoru"
          value={prep.figure}
          format="number"
          decimals={1}
          subtitle="100 üzerinden"
        />
        {models.map(({ name, figure, zone }) => (
          <KpiCard key={name} title={name} value={figure} subtitle={zone?.label} />
        ))}
      </div>
      <FileSection
        title="Hazırlık skorunun bileşenleri"
        description={prep.rule}
        {...{ companyId, rows: prep.components, columns: COMPONENT_COLUMNS }}
        idOf={(row) => row.label}
        emptyText="Bileşen yok"
      />
      <FileSection
        title="İyileştirmeler"
        description="Bir üst banda geçince en çok puan kazandıracak oran başta."
        {...{ companyId, rows: improvements }}
        idOf={(row) => row.code}
        emptyText="Bir üst banda taşınabilecek oran yok"
        columns={[
          ratioColumn<RowOf<'improvements'>>((row) => row.title, scope),
          improvement.text('Bileşen', (row) => row.component),
          improvement.text('Şu an', (row) => row.current, { align: 'right' }),
          improvement.text('Hedef', (row) => row.target, { align: 'right', givesWay: false }),
          improvement.text('Kazanç', (row) => `+${shortNumber(row.gain)} puan`, {
            align: 'right',
            givesWay: false,
          }),
        ]}
      />
      <Covenants rows={covenants} scope={scope} />
      <FileSection
        title="Stres testleri"
        {...{ companyId, rows: stress.outcomes, columns: STRESS_COLUMNS }}
        idOf={(row) => row.name}
        emptyText="Stres testi yok"
      />
      <div className="grid gap-4 md:grid-cols-2">
        {models.map((model) => (
          <ModelCard key={model.name} model={model} />
        ))}
      </div>
      <FileSection
        title="Oranlar"
        {...{ companyId, rows: ratios }}
        idOf={(row) => row.code}
        emptyText="Oran yok"
        columns={[
          ratioColumn<RowOf<'ratios'>>((row) => row.name, scope),
          ratio.figure('Değer', (row) => row.figure),
          ratio.text('Birim', (row) => row.unit),
          {
            ...ratio.text('Bant', (row) => row.bandLabel, { givesWay: false }),
            cell: (row) => <BandBadge band={row.band} label={row.bandLabel} />,
          },
        ]}
      />
    </>
  );
}
