/*
 * Lays out the body of the ratio window from a single info object: what the ratio is, the expected
 * ranges, the company's value, its meaning and what to do. The order is fixed, and the comment's
 * section is left out when there is no comment. The scale is drawn in one of two places: among the
 * expected ranges when there is no run, or with the company's value when there is one. Nothing is
 * fetched or stored here.
 */
import { classes } from '#kit/classes.ts';
import { HelpBubble } from '#kit/help/help-bubble.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { RatioInfoDto } from '#shared/contracts/oran/oran-bilgi.ts';
import { formatDate } from '#shared/text/dates.ts';
import { capitalized } from '#shared/text/folding.ts';
import { BandBadge } from '../frame/band-badge.tsx';
import { CompanyValue } from './company-value.tsx';
import { InfoSection } from './info-section.tsx';
import { actionBadge, idealText } from './info-text.ts';
import { RatioScale } from './ratio-scale.tsx';

interface Props {
  info: RatioInfoDto;
}

/**
 * The comment's parts are spread over two sections: state, cause, effect and proof explain the
 * meaning, while its target stands under the actions. A missing comment therefore removes one
 * section whole and only one line of the other. Actions are keyed by their text, so two with the
 * same text would clash.
 */
export function RatioInfoSections({ info }: Props) {
  const { shortDescription, formulaText, comment, whatToDo, disclaimer } = info;
  return (
    <div className="grid gap-5">
      <InfoSection title="Nedir">
        <p>{shortDescription}</p>
        <p className="text-muted text-sm">Formül: {formulaText}</p>
      </InfoSection>
      <Expected info={info} />
      <InfoSection title="Bu şirkette">
        <CompanyValue info={info} />
      </InfoSection>
      {comment && (
        <InfoSection title="Ne anlama geliyor">
          <p>
            {comment.durum} {comment.neden} {comment.etki}
          </p>
          <p className="text-muted text-sm">{comment.kanit}</p>
        </InfoSection>
      )}
      <InfoSection title="Ne yapmalı">
        <ul className="grid grid-cols-[auto_1fr] items-baseline gap-x-3 gap-y-2">
          {whatToDo.map((action) => (
            <li
              key={action.text}
              className="col-span-2 grid grid-cols-subgrid items-baseline justify-items-start"
            >
              <StatusBadge
                label={actionBadge(action)}
                tone={action.source === 'plan' ? 'accent' : 'neutral'}
                hideSymbol
              />
              {action.text}
            </li>
          ))}
        </ul>
        {comment && <p className="font-medium">{comment.hedef}</p>}
        <Evidence info={info} />
      </InfoSection>
      <Disclaimer text={disclaimer} />
    </div>
  );
}

/**
 * Tells the ranges that the ratio is judged by and what they rest on. The badge takes the info
 * tone when sector thresholds are available, and the help bubble adds a warning for any
 * verification status other than 'DOGRULANDI'.
 */
function Expected({ info }: Props) {
  const { bands, basis, thresholdBadge, sectorAvailable, context } = info;
  const aside = (
    <>
      <StatusBadge label={thresholdBadge} tone={sectorAvailable ? 'info' : 'neutral'} hideSymbol />
      <HelpBubble title="Eşiklerin dayanağı">
        {basis.text} Geçerlilik başlangıcı: {formatDate(basis.validFrom)}.
        {basis.verificationStatus !== 'DOGRULANDI' && ' Bu eşikler doğrulanmalıdır.'}
      </HelpBubble>
    </>
  );
  // With bands, each row shares the list's three columns through subgrid, which lines up badge,
  // range and meaning across rows; the 'IYI' range is in bold. Without bands one sentence stands
  // in their place, made of the ideal text and the basis.
  return (
    <InfoSection title="Olması gereken" aside={aside}>
      {bands.length ? (
        <>
          <ul className="grid grid-cols-[auto_auto_1fr] gap-x-4 gap-y-1 text-sm">
            {bands.map(({ band, label, min, max, rangeText, meaning }) => (
              <li
                // Narrow bands of a sector may be told in the same words.
                key={`${min} ${max}`}
                className="col-span-3 grid grid-cols-subgrid items-center justify-items-start"
              >
                <BandBadge band={band} label={label} />
                <span
                  className={classes('whitespace-nowrap tabular-nums', band === 'IYI' && 'font-semibold')}
                >
                  {rangeText}
                </span>
                <span className="text-muted">{capitalized(meaning)}</span>
              </li>
            ))}
          </ul>
          {!context.runId && <RatioScale info={info} />}
        </>
      ) : (
        <p>
          {idealText(info)}. {basis.text}
        </p>
      )}
    </InfoSection>
  );
}

/** The rest of the evidence repeats the values above. */
const EVIDENCE_LABELS = [
  ['hedef_metin', 'İyi bandın sınırı'],
  ['hedef_fark', 'Sınıra ulaşmak için pay kaleminde gereken değişim'],
  ['hedef_fark_gun', 'Sınıra uzaklık (gün)'],
  ['donen_artis', 'Dönen varlıklarda gereken artış'],
  ['kvyk_azalis', 'Ya da kısa vadeli yabancı kaynaklarda gereken azalış'],
  ['finansman_gideri', 'Dönemin finansman gideri'],
] as const;

/**
 * Shows the numbers behind the suggestions, in the order of the label list and not of the evidence
 * object. Keys without a label never reach the screen, so a new piece of evidence needs an entry
 * there.
 */
function Evidence({ info: { evidence } }: Props) {
  const known = EVIDENCE_LABELS.filter(([key]) => evidence[key]);
  // Leaving early avoids a disclosure that would open on an empty list.
  if (!known.length) return null;
  return (
    <Ayrinti baslik="Önerilerdeki sayılar">
      <dl className="grid w-fit grid-cols-[auto_auto] gap-x-6 gap-y-1 text-sm">
        {known.map(([key, label]) => (
          <div key={key} className="contents">
            <dt className="text-muted">{label}</dt>
            <dd className="text-right tabular-nums">{evidence[key]}</dd>
          </div>
        ))}
      </dl>
    </Ayrinti>
  );
}
