/*
 * Holds the pieces the summary's blocks share: the view they are given, the titled section around
 * them, the link to a detail screen and the button that shows a sentence's sources. Links and
 * labels both start from a screen key, so a block never builds a path itself. The link and the
 * source button are hidden in print.
 */
import { InfoIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { ProvenancePopover } from '#kit/figures/provenance-popover.tsx';
import type { CompanySummaryView } from '#shared/contracts/ozet/ozet.ts';
import { type SummaryScreenKey, screenTarget } from '#shared/ozet/screens.ts';
import type { SourceRefDto } from '#shared/wire/figure-dto.ts';
import { ArrowLink } from '../../../app/links/arrow-link.tsx';
import { useOpenSource } from '../../../app/links/use-links.ts';
import { hasScreen } from '../../../app/routes/registry.ts';
import { ozetScreenLabel } from './screen-label.ts';

export interface ViewProps {
  view: CompanySummaryView;
}

interface SectionProps {
  id: string;
  title: string;
  description?: string;
  children: ReactNode;
}

/**
 * The id sits on the heading and also names the section through aria-labelledby, so it must be
 * unique on the page. Scrolling to it lands on the heading.
 */
export function SummaryBlock({ id, title, description, children }: SectionProps) {
  return (
    <section aria-labelledby={id} className="grid min-w-0 gap-3">
      <div>
        <h2 id={id} className="scroll-mt-4 font-semibold text-lg">
          {title}
        </h2>
        {description && <p className="text-muted text-sm">{description}</p>}
      </div>
      {children}
    </section>
  );
}

interface LinkProps {
  screen: SummaryScreenKey;
  runId: string;
  params?: Readonly<Record<string, string>> | null;
  children?: ReactNode;
}

/**
 * Children win as link text. Without them, a path that hasScreen accepts reads "Ayrıntıya git",
 * and another shows the menu place instead; the title carries that place in both cases.
 */
export function ScreenLink({ screen, runId, params, children }: LinkProps) {
  const link = screenTarget(screen, runId, params);
  const label = ozetScreenLabel(screen);
  return (
    <ArrowLink link={link} title={label} className="text-sm print:hidden">
      {children ?? (hasScreen(link.path) ? 'Ayrıntıya git' : label)}
    </ArrowLink>
  );
}

export function SourceButton({ sources }: { sources: readonly SourceRefDto[] }) {
  // Called before the early return, because React needs the same hooks on each render even when
  // there are no sources.
  const openSource = useOpenSource();
  if (!sources.length) return null;
  return (
    <ProvenancePopover
      sources={sources}
      title="Bu cümle hangi rakamlara dayanıyor?"
      onOpenSource={openSource}
    >
      <button
        type="button"
        className="inline-flex items-center gap-1 rounded-sm text-muted text-xs hover:text-accent print:hidden"
      >
        <InfoIcon aria-hidden className="size-3" />
        Kaynak
      </button>
    </ProvenancePopover>
  );
}
