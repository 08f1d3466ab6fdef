/*
 * Draws one calculation result for reading: the verdict and headline, what limits the result, the
 * parts with their VAT, the machine watch, and the conditions and papers to keep. Everything comes
 * from the `result` passed in; nothing is calculated or held as state here. The verdict and watch
 * tones and the watch badge are exported because the table of saved results uses them too, which
 * keeps a state in the same colour in both places.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { MissingParameters, UsedParameters } from '#kit/figures/parameter-uses.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { missingParameterMessage } from '#shared/bordro/calculation.ts';
import {
  type KdvResultDto,
  TREATMENT_LABELS,
  type Treatment,
  VERDICT_LABELS,
  type Verdict,
  WATCH_STATE_LABELS,
} from '#shared/tesvik/istisna/kdv/result.ts';
import { formatDate } from '#shared/text/dates.ts';

/**
 * Typed over the whole union, so a treatment added to the shared types does not compile until it
 * has a tone here.
 */
const TREATMENT_TONES: Readonly<Record<Treatment, Tone>> = {
  istisna: 'success',
  vergili: 'neutral',
  dogrulanmali: 'warning',
};

/**
 * Being out of scope is an ordinary outcome and stays neutral; the warning tone is kept for a
 * verdict that still has to be verified.
 */
export const VERDICT_TONES: Readonly<Record<Verdict, Tone>> = {
  kapsam_ici: 'success',
  kismen: 'info',
  kapsam_disi: 'neutral',
  dogrulanmali: 'warning',
};

/**
 * Keyed by the shared labels, so a new watch state needs a tone here as well. Only a breach is
 * shown as danger. 'izleme_disi' and 'izleme_yok' share a tone and differ by their label alone.
 */
export const WATCH_TONES: Readonly<Record<keyof typeof WATCH_STATE_LABELS, Tone>> = {
  izleniyor: 'info',
  tamamlandi: 'success',
  ihlal: 'danger',
  hesaplanamadi: 'warning',
  izleme_disi: 'neutral',
  izleme_yok: 'neutral',
};

/**
 * Label and tone are looked up from the same state, so callers cannot pair them wrongly.
 */
export const WatchBadge = ({ state }: { state: keyof typeof WATCH_STATE_LABELS }) => (
  <StatusBadge label={WATCH_STATE_LABELS[state]} tone={WATCH_TONES[state]} />
);

/**
 * An exempt part shows 'Yok' whatever its `vat` holds, since there is no VAT to charge on it;
 * other treatments show the figure. `key` serves as the React key and must be unique within a
 * result.
 */
const Components = ({ components }: Pick<KdvResultDto, 'components'>) => (
  <PlainTable caption="Kalemler" headers={['Kalem', 'Sonuç', 'Bedel', 'KDV']}>
    {components.map(({ key, label, treatment, amount, vat, reason }) => (
      <tr key={key}>
        <th scope="row">
          {label}
          <span className="block text-muted text-xs">{reason}</span>
        </th>
        <td>
          <StatusBadge label={TREATMENT_LABELS[treatment]} tone={TREATMENT_TONES[treatment]} />
        </td>
        <td>
          <Figure value={amount} />
        </td>
        <td className="text-right">{treatment === 'istisna' ? 'Yok' : <Figure value={vat} />}</td>
      </tr>
    ))}
  </PlainTable>
);

/**
 * Rendered only for a result that has a watch. Without an end date there is no range to print, and
 * the note that came with the years explains the period instead.
 */
const Watch = ({ watch }: { watch: NonNullable<KdvResultDto['watch']> }) => (
  <section className="grid gap-2">
    <h3 className="font-medium text-sm">Makine izleme süresi</h3>
    <FactList
      items={{
        Durum: <WatchBadge state={watch.state} />,
        Süre: watch.endDate
          ? `${formatDate(watch.startDate)} – ${formatDate(watch.endDate)}`
          : watch.years.note,
        'Alıcıdan aranacak KDV': <Figure align="left" value={watch.exposureVat} />,
      }}
    />
    <p className="text-muted text-xs">{watch.penaltyNote}</p>
  </section>
);

/** The calculation behind the figures: its parts, its legal values and its papers. */
export function ResultDetail({ result }: { result: KdvResultDto }) {
  const { verdict, headline, perspective, warnings, unverifiedItems, watch, documents } = result;
  // Warnings and missing parameters stand above the parts, so the reader learns what limits the
  // figures before reading them. Each missing parameter is turned into a readable note by the
  // shared message function. The two lists below have their own text for the empty case, so an
  // empty section does not look as if it failed to load.
  return (
    <Card
      title="Sonucun ayrıntısı"
      description={perspective}
      actions={<StatusBadge label={VERDICT_LABELS[verdict]} tone={VERDICT_TONES[verdict]} />}
    >
      <p className="font-medium">{headline}</p>
      <NoteList tone="warning" notes={warnings} />
      <MissingParameters
        missing={result.missingParameters.map((missing) => ({
          code: missing.code,
          note: missingParameterMessage(missing),
        }))}
      />
      <Components components={result.components} />
      {watch && <Watch watch={watch} />}
      <div className="grid gap-4 text-sm sm:grid-cols-2">
        <section className="grid content-start gap-2">
          <h3 className="font-medium">Doğrulanacaklar</h3>
          <BulletList items={unverifiedItems} emptyText="Açık koşul yok." />
        </section>
        <section className="grid content-start gap-2">
          <h3 className="font-medium">Saklanacak belgeler</h3>
          <BulletList items={documents} emptyText="Belge aranmıyor." />
        </section>
      </div>
      <UsedParameters used={result.parameters} />
    </Card>
  );
}
