/*
 * Breaks the health score down into components that open to show their ratios. The list finds the
 * lowest-scored component and has that row start open; from then on each row keeps its own open
 * state. The run and company scope travels untouched from the list through the row to the ratio
 * names, which need it to open their information window. Null scores are kept apart from low ones
 * all the way down.
 */
import { ChevronRightIcon } from 'lucide-react';
import { useState } from 'react';
import { classes } from '#kit/classes.ts';
import { Card } from '#kit/fields/card.tsx';
import { Progress } from '#kit/primitives/progress.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { NOT_APPLICABLE_BAND_CODE } from '#shared/analiz/bands.ts';

import { HEALTH_BAND_POINTS } from '#shared/oran/health/components.ts';
import { awaitsData, type HealthComponent, pointsText } from '#shared/oran/health/score-texts.ts';
import { BILGI_BEKLENIYOR, EMPTY_VALUE, HESAPLANAMAZ } from '#shared/text/display.ts';

import { BandBadge } from '../frame/band-badge.tsx';
import type { RatioScope } from '../oran/info-window.tsx';
import { OranAdi } from '../oran/oran-adi.tsx';

export function HealthComponents({
  components,
  ...scope
}: RatioScope & { components: readonly HealthComponent[] }) {
  // The rows compare themselves with this by identity, so it has to be an element of `components`
  // and not a copy.
  const weakest = weakestOf(components);
  return (
    <Card
      title="Sağlık puanının bileşenleri"
      description="Bileşenin puanı oranlarının ortalaması, sağlık puanı bileşenlerin ağırlıklı ortalamasıdır."
    >
      {components.length ? (
        <ul className="-mx-2 divide-y">
          {components.map((component) => (
            <ComponentRow
              key={component.code}
              component={component}
              startsOpen={component === weakest}
              {...scope}
            />
          ))}
        </ul>
      ) : (
        <p className="text-muted">Bu çalıştırmada sağlık puanı kaydı yok; analizi yeniden çalıştırın.</p>
      )}
    </Card>
  );
}

/**
 * Null scores go first, because Number(null) is 0 and would make an unscored component the
 * weakest. The filter also yields a new array, so the sort leaves the caller's readonly list in
 * its order. With scores 70, null and 40 the third is picked; on a tie the earlier one wins. If
 * nothing is scored the result is undefined and no row starts open.
 */
const weakestOf = (components: readonly HealthComponent[]): HealthComponent | undefined =>
  components.filter(({ score }) => score !== null).sort((a, b) => Number(a.score) - Number(b.score))[0];

/** The colour of the band whose points are nearest. */
function barColor(score: number): string {
  // Each limit is the midpoint between two neighbouring bands, which works only while the points
  // rise from KRITIK to IYI. If two neighbours were worth 40 and 70, the colour would change at
  // 55, and 55 itself would take the upper band because the comparison is strict.
  const { KRITIK, ZAYIF, KABUL, IYI } = HEALTH_BAND_POINTS.value;
  if (score < (KRITIK + ZAYIF) / 2) return 'bg-band-kritik';
  if (score < (ZAYIF + KABUL) / 2) return 'bg-band-zayif';
  return score < (KABUL + IYI) / 2 ? 'bg-band-kabul' : 'bg-band-iyi';
}

interface RowProps extends RatioScope {
  component: HealthComponent;
  startsOpen: boolean;
}

function ComponentRow({ component, startsOpen, ...scope }: RowProps) {
  const { code, label, score, effectiveWeight, ratios } = component;
  // `startsOpen` only seeds the state. A later change of the weakest component doesn't open or
  // close rows already on screen; a new run does start afresh, since the page remounts its content
  // by run id.
  const [open, setOpen] = useState(startsOpen);
  return (
    <li>
      <button
        type="button"
        data-bilesen={code}
        aria-expanded={open}
        className="grid h-11 w-full grid-cols-[1rem_9rem_1fr_6rem_6rem] items-center gap-3 rounded-sm px-2 text-left tabular-nums hover:bg-hover"
        onClick={() => setOpen(!open)}
      >
        <ChevronRightIcon
          aria-hidden
          className={classes('size-4 text-muted transition-transform', open && 'rotate-90')}
        />
        <span className="font-medium">{label}</span>
        {score === null ? (
          <span className="col-span-2 text-right text-muted text-sm">
            {ratios.some(awaitsData) ? BILGI_BEKLENIYOR : HESAPLANAMAZ}
          </span>
        ) : (
          <>
            <Progress aria-hidden value={score} barClassName={barColor(score)} />
            <span className="text-right font-semibold">{score} puan</span>
          </>
        )}
        <span className="text-right text-muted text-sm">Ağırlık %{effectiveWeight}</span>
      </button>
      {open && <ComponentRatios component={component} {...scope} />}
    </li>
  );
}

/**
 * A component without a score still lists its ratios, so the reader can see which are missing. In
 * the value column a null value has three readings: a dash when the band says the ratio doesn't
 * apply, "can't be calculated" when `notCalculable` is set, and otherwise "awaiting data". The
 * band is asked first, so a ratio that doesn't apply isn't reported as a gap.
 */
function ComponentRatios({ component: { label, score, ratios }, ...scope }: Omit<RowProps, 'startsOpen'>) {
  return (
    <div className="grid gap-2 px-2 pt-1 pb-3">
      {score === null && (
        <p className="text-muted text-sm">
          Puanlanabilen oranı olmadığı için bileşenin ağırlığı diğerlerine dağıtıldı.
        </p>
      )}
      <PlainTable
        caption={`${label} oranları`}
        headers={['Oran', 'Değer', 'Bant', 'Puan']}
        className="[&_tr>:nth-child(even)]:text-right"
      >
        {ratios.map((ratio) => (
          <tr key={ratio.code}>
            <th scope="row">
              <OranAdi code={ratio.code} {...scope}>
                {ratio.name}
              </OranAdi>
            </th>
            <td className="w-36 whitespace-nowrap tabular-nums">
              {ratio.value ??
                (ratio.band === NOT_APPLICABLE_BAND_CODE ? (
                  EMPTY_VALUE
                ) : (
                  <span className="text-muted">{ratio.notCalculable ? HESAPLANAMAZ : BILGI_BEKLENIYOR}</span>
                ))}
            </td>
            <td className="w-40">
              <BandBadge band={ratio.band} fallback={EMPTY_VALUE} />
            </td>
            <td className="w-24 tabular-nums">{pointsText(ratio)}</td>
          </tr>
        ))}
      </PlainTable>
    </div>
  );
}
