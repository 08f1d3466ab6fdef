/*
 * Lists what would raise the two scores, and what makes up the confidence score. The two cards
 * share PointLine, which puts a text on the left and its points on the right. Both take ready
 * figures from the score view and keep the order they receive.
 */
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { Card } from '#kit/fields/card.tsx';
import type { ScoreView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { gainText } from '#shared/oran/health/score-texts.ts';
import type { RatioScope } from '../oran/info-window.tsx';
import { OranAdi } from '../oran/oran-adi.tsx';

/**
 * An empty list has two meanings, told apart by `total`: null means there is no health score to
 * improve, any number means no single ratio would raise it. The moves aren't cut to three here, so
 * the title relies on the length of `topMoves`.
 */
export function TopMoves({ health: { total, topMoves }, ...scope }: RatioScope & Pick<ScoreView, 'health'>) {
  return (
    <Card
      title="En etkili üç hamle"
      description="Oran tek başına iyi banda taşınırsa sağlık puanının tahmini artışı."
    >
      {topMoves.length ? (
        <ol className="grid gap-3">
          {topMoves.map(({ ratioCode, ratioName, move, estimatedGain }) => (
            <PointLine key={ratioCode} points={estimatedGain} detail={`${move}.`}>
              <OranAdi code={ratioCode} className="font-medium" {...scope}>
                {ratioName}
              </OranAdi>
            </PointLine>
          ))}
        </ol>
      ) : (
        <p className="text-muted">
          {total === null
            ? 'Sağlık puanı olmadan hamle önerilemez.'
            : 'Tek başına puanı yükseltecek bir oran yok.'}
        </p>
      )}
    </Card>
  );
}

export function ConfidenceCard({ confidence: { breakdown, boosts } }: Pick<ScoreView, 'confidence'>) {
  // An empty breakdown hides the whole card, its suggestions included.
  if (!breakdown.length) return null;
  return (
    <Card title="Veri güven skorunun kırılımı">
      <ul className="grid gap-2">
        {breakdown.map(({ label, delta }) => (
          <PointLine key={label} points={delta}>
            {label}
          </PointLine>
        ))}
      </ul>
      {boosts.length > 0 && (
        <div className="grid gap-2 border-t pt-3">
          <h3 className="font-semibold">Skoru artırmak için</h3>
          <ul className="grid gap-3">
            {boosts.map(({ action, gain, unlocks }) => (
              <PointLine key={action} points={gain} detail={`${unlocks}.`}>
                {action}
              </PointLine>
            ))}
          </ul>
        </div>
      )}
    </Card>
  );
}

/**
 * Renders an `li`, so it belongs directly inside a list. Only points below zero turn red; zero
 * keeps the normal colour. `children` may be plain text or a clickable ratio name.
 */
function PointLine({ points, detail, children }: { points: number; detail?: string; children: ReactNode }) {
  return (
    <li className="flex items-baseline justify-between gap-4">
      <div className="min-w-0">
        {children}
        {detail && <p className="text-muted text-sm">{detail}</p>}
      </div>
      <span className={classes('shrink-0 font-medium tabular-nums', points < 0 && 'text-danger')}>
        {gainText(points)}
      </span>
    </li>
  );
}
