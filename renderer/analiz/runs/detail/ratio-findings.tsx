/*
 * Lists the ratios of a run whose band is KRITIK, ZAYIF or ASIRI, under a sentence that counts
 * them. RatioFindings filters and orders the cards it is given, and Finding draws one of them with
 * its band, its comment and its two amounts. Nothing is fetched here, so the caller must pass the
 * ratios already loaded.
 */
import { Figure } from '#kit/figures/figure.tsx';
import type { RatioCard } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { BandBadge } from '../../frame/band-badge.tsx';

/** The gravest first. */
const BANDS_OF_CONCERN = ['KRITIK', 'ZAYIF', 'ASIRI'] as const;

/** The ratios that ask for attention, each with the two amounts that it is made of. */
export function RatioFindings({ ratios }: { ratios: readonly RatioCard[] }) {
  // One pass per band puts the cards in the order of BANDS_OF_CONCERN and keeps the incoming order
  // within a band: ZAYIF, KRITIK, ZAYIF comes out as second, first, third.
  const findings = BANDS_OF_CONCERN.flatMap((wanted) => ratios.filter(({ band }) => band === wanted));
  // Counted over the whole input, so the sentence about them can also follow the text that says
  // there are no findings.
  const uncomputed = ratios.filter(({ value }) => value.value === null).length;
  return (
    <>
      <p className="text-muted text-sm">
        {findings.length
          ? `${findings.length} oran dikkat istiyor. Tutara tıklayınca arkasındaki kalemler ve hesaplar açılır.`
          : 'Hesaplanan oranlardan hiçbiri kritik, zayıf ya da aşırı bantta değil.'}
        {uncomputed > 0 && ` ${uncomputed} oran eldeki veriyle hesaplanamadı.`}
      </p>
      {findings.map((ratio) => (
        <Finding key={ratio.code} ratio={ratio} />
      ))}
    </>
  );
}

/**
 * The numerator and the denominator share one row layout. Their labels are the React keys, so the
 * two need different labels.
 */
function Finding({
  ratio: { name, band, bandLabel, comment, numerator, denominator },
}: {
  ratio: RatioCard;
}) {
  return (
    <article aria-label={name} className="grid gap-2 rounded-lg border p-3 text-sm">
      <header className="flex items-center justify-between gap-3">
        <h4 className="font-semibold">{name}</h4>
        <BandBadge band={band} label={bandLabel} />
      </header>
      {comment && (
        <p>
          {comment.durum} {comment.neden}
        </p>
      )}
      <dl className="grid gap-1">
        {[numerator, denominator].map(({ label, value }) => (
          <div key={label} className="flex justify-between gap-4">
            <dt className="text-muted">{label}</dt>
            <dd className="shrink-0">
              <Figure value={value} />
            </dd>
          </div>
        ))}
      </dl>
    </article>
  );
}
