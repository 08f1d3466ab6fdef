/*
 * Turns a ratio's bands into the segments that a band scale draws, and draws that scale for one
 * ratio's information. The conversion is exported because ratio cards feed their own scales with
 * it.
 */
import type { BandSegment } from '#kit/figures/band-positions.ts';
import { BandScale } from '#kit/figures/band-scale.tsx';
import { bandKey } from '#kit/figures/bands.ts';
import type { RatioCard } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type { RatioInfoDto } from '#shared/contracts/oran/oran-bilgi.ts';
import type { DecimalInput } from '#shared/money/decimal.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { formatUnitValue } from '../frame/unit-format.ts';
import { missingText } from './info-text.ts';

/**
 * A null limit leaves `from` or `to` out, because Number(null) is 0 and would give an open-ended
 * band a false edge. So min null with max "1.5" becomes { band, to: 1.5 }. A band without a key is
 * dropped.
 */
export const segmentsOf = ({ bands }: Pick<RatioCard, 'bands'>): BandSegment[] =>
  bands.flatMap(({ band, min, max }) => {
    const key = bandKey(band);
    return key
      ? [{ band: key, ...(min !== null && { from: Number(min) }), ...(max !== null && { to: Number(max) }) }]
      : [];
  });

/** Where the company stands among the bands of a ratio that has some. */
export function RatioScale({ info }: { info: RatioInfoDto }) {
  const { unit, current, context, sectorAvailable, naceCode } = info;
  const format = (value: DecimalInput) => formatUnitValue(unit, value);
  return (
    <BandScale
      value={current?.value.value ?? null}
      segments={segmentsOf(info)}
      formatValue={format}
      formatThreshold={format}
      thresholdSource={sectorAvailable ? 'sektor' : 'genel'}
      naceCode={naceCode ?? undefined}
      missingText={(context.runId && missingText(info)) || EMPTY_VALUE}
    />
  );
}
