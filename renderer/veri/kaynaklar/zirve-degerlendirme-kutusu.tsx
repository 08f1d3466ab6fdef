/*
 * Presents a verdict as a titled box: a badge for its level and three answers side by side,
 * covering what is happening, what to watch and what comes next. It holds no state and computes
 * nothing; the texts come ready in the verdict.
 */
import type { ReactNode } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { Verdict } from '#shared/belge/verdict.ts';

const TITLE = 'Genel değerlendirme';

/**
 * The Record type ties this table to the verdict's levels: a level added there without a label and
 * tone here fails to compile. Missing information is neutral, since it is neither good nor bad
 * news.
 */
const LEVELS: Readonly<Record<Verdict['duzey'], { label: string; tone: Tone }>> = {
  iyi: { label: 'İyi', tone: 'success' },
  dikkat: { label: 'Dikkat', tone: 'warning' },
  eksik: { label: 'Bilgi eksik', tone: 'neutral' },
};

/** What a reading of outside data comes to: what is happening, what to watch, what comes next. */
export function ZirveDegerlendirmeKutusu({ degerlendirme }: { degerlendirme: Verdict }) {
  // Both lists may be empty; their answers then show a reassuring sentence, so the three columns
  // keep their place.
  const { duzey, yargi, dikkat, yolGosterme } = degerlendirme;
  return (
    <section aria-label={TITLE} className="@container grid gap-3 rounded-md border bg-sunken p-3 text-sm">
      <header className="flex items-center gap-3">
        <h3 className="font-semibold">{TITLE}</h3>
        <StatusBadge {...LEVELS[duzey]} />
      </header>
      <div className="grid @3xl:grid-cols-3 gap-x-6 gap-y-3">
        <Answer question="Ne oluyor?">
          <p>{yargi}</p>
        </Answer>
        <Answer question="Nelere dikkat etmeli?">
          <BulletList items={dikkat} emptyText="Şu an dikkat edilecek bir madde yok." />
        </Answer>
        <Answer question="Sizi ne bekliyor?">
          <BulletList items={yolGosterme} emptyText="Yapmanız gereken bir şey yok." />
        </Answer>
      </div>
    </section>
  );
}

/**
 * The question is an h4 because it sits below the box's h3. Content is aligned to the top, so a
 * short answer is not stretched to the height of a longer neighbour.
 */
const Answer = ({ question, children }: { question: string; children: ReactNode }) => (
  <div className="grid content-start gap-1">
    <h4 className="font-medium text-muted text-xs">{question}</h4>
    {children}
  </div>
);
