/*
 * Shows what a calculation gave, or a hint while there is none. ResultArea decides what is visible
 * and passes the card on to ResultCardView only when the result's error list is empty. Notices
 * about wrong fields and changed inputs don't depend on the result, so an older result stays
 * readable beneath them. FigureValue draws the figures in the card, and RiskLine its risk.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { ResultCard, YatirimResult } from '#shared/karar/yatirim/analysis/results.ts';
import { checkOutcome } from '#shared/karar/yatirim/document/case-document.ts';
import { RISK_LEVEL_LABELS, type RiskLevel } from '#shared/karar/yatirim/kinds.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { NoteList, Notice } from '../../form/fields.tsx';

/**
 * Money passes no decimals and leaves their number to Figure; every other unit is asked for with
 * two.
 */
export const FigureValue = ({
  figure,
  currency,
  className,
}: {
  figure: FigureDto;
  currency: string;
  className?: string;
}) => (
  <Figure
    value={figure}
    currency={currency}
    decimals={figure.unit === 'para' ? undefined : 2}
    className={className}
  />
);

/**
 * The Record type demands a tone for each RiskLevel, so a new level doesn't compile until it has
 * one here.
 */
const RISK_TONES: Readonly<Record<RiskLevel, Tone>> = {
  yuksek: 'danger',
  orta: 'warning',
  dusuk: 'success',
  belirsiz: 'neutral',
};

/**
 * Its props are the members of the card's risk object, so the card can spread that object in once
 * it has checked that there is one.
 */
export const RiskLine = ({ level, reason }: NonNullable<ResultCard['risk']>) => (
  <div className="grid justify-items-start gap-1 text-sm">
    <StatusBadge tone={RISK_TONES[level]} label={`Duyarlılık düzeyi: ${RISK_LEVEL_LABELS[level]}`} />
    <p className="text-muted">{reason}</p>
  </div>
);

/**
 * Test ids by figure key, looked up for the headline and the items alike. Other keys give
 * undefined, and React then leaves the attribute out.
 */
const MARKERS: Readonly<Partial<Record<string, string>>> = { npv: 'yatirim-nbd', irr: 'yatirim-ivo' };

/**
 * Comments and risk take no room when they are absent. A check has three outcomes: null means
 * neither passed nor failed and is tested first, because as a falsy value it would otherwise get
 * the danger tone.
 */
function ResultCardView({ card, currency }: { card: ResultCard; currency: string }) {
  const { headline, items, checks, comments, risk, criticalAssumptions } = card;
  return (
    <section
      aria-label="Sonuç kartı"
      data-testid="yatirim-sonuc"
      className="grid grid-cols-1 gap-3 rounded-lg border bg-surface p-4 shadow-raised"
    >
      <div className="grid justify-items-start">
        <div data-testid={MARKERS[headline.key]}>
          <FigureValue figure={headline.figure} currency={currency} className="font-semibold text-2xl" />
        </div>
        <h2 className="font-medium">{headline.label}</h2>
        <p className="text-muted text-xs">{headline.figure.note}</p>
      </div>
      <dl className="grid gap-1.5 border-t pt-3 text-sm">
        {items.map(({ key, label, figure }) => (
          <div key={key} className="grid grid-cols-[minmax(0,1fr)_auto] items-baseline gap-x-3">
            <dt>{label}</dt>
            <dd data-testid={MARKERS[key]}>
              <FigureValue figure={figure} currency={currency} />
            </dd>
            <dd className="col-span-2 text-muted text-xs">{figure.note}</dd>
          </div>
        ))}
      </dl>
      {checks.map(({ rule, passed, message }) => (
        <div key={rule} className="flex items-start justify-between gap-2 border-t pt-2 text-sm">
          <p>
            {rule} <span className="block text-muted text-xs">{message}</span>
          </p>
          <StatusBadge
            label={checkOutcome(passed)}
            tone={passed === null ? 'neutral' : passed ? 'success' : 'danger'}
          />
        </div>
      ))}
      {comments.length > 0 && <p className="border-t pt-2 text-sm">{comments.join(' ')}</p>}
      {risk && <RiskLine {...risk} />}
      {criticalAssumptions.map(
        eachText((sentence, key) => (
          <p key={key} className="text-muted text-xs">
            {sentence}
          </p>
        )),
      )}
    </section>
  );
}

interface Props {
  /**
   * Undefined until there is something to show; the hint to fill in the form then takes its place.
   */
  result: YatirimResult | undefined;
  /**
   * Adds a warning above the result but doesn't hide it.
   */
  stale: boolean;
  /** How many fields hold a message; some may be out of sight. */
  wrongFields: number;
}

/**
 * The Set shows an error once even if the result lists the same sentence several times. With
 * errors present the card is left out, while the notes still appear. An undefined result fails the
 * comparison with 0, so no card is drawn then either.
 */
export function ResultArea({ result, stale, wrongFields }: Props) {
  return (
    <div className="@3xl:sticky top-0 grid grid-cols-1 gap-3">
      {wrongFields > 0 && <Notice tone="danger">Formda düzeltilmesi gereken {wrongFields} alan var.</Notice>}
      {stale && (
        <Notice tone="warning">
          Girdiler değişti; sonuç önceki girdilere aittir. Güncel sonuç için yeniden hesaplayın.
        </Notice>
      )}
      {!result && (
        <p className="rounded-lg border border-dashed p-6 text-center text-muted text-sm">
          Girdileri doldurup <strong>Hesapla</strong> düğmesine basın; sonuç kartı burada görünür.
        </p>
      )}
      {result && <NoteList tone="danger" notes={[...new Set(result.errors)]} />}
      {result?.errors.length === 0 && <ResultCardView card={result.card} currency={result.currency} />}
      {result && <NoteList notes={result.notes} />}
    </div>
  );
}
