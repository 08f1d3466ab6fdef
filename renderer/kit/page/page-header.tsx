import { ChevronRightIcon } from 'lucide-react';
import { Fragment, type ReactNode, useContext } from 'react';
import type { OrnekEkran } from '#shared/sirket/ornek/screens.ts';
import { classes } from '../classes.ts';
import { HelpButton } from '../help/help-button.tsx';
import { EkranOzeti } from '../ozet/ekran-ozeti.tsx';
import type { OzetKaynagi } from '../ozet/ozet-kaydi.ts';
import { OrnekGorunumDugmesi } from '../sample/ornek-gorunum-dugmesi.tsx';
import { useGomuluEkran } from './embedded-screen.tsx';
import { ScreenTrailContext } from './screen-trail.ts';

interface Props {
  title: string;
  description?: ReactNode;
  actions?: ReactNode;
  /** Stands above the title where the menu knows no place for the screen. */
  eyebrow?: string;
  /** A booklet topic other than the screen's own; null leaves the help button out. */
  helpTopic?: string | null;
  /** Offers to show the screen with a sample company's data. */
  ornek?: OrnekEkran;
  /** The screen's summary; without one the strip shows what its parts publish, with false there is none. */
  ozet?: OzetKaynagi | false;
  className?: string;
}

export function PageHeader({
  title,
  description,
  actions,
  eyebrow,
  helpTopic,
  ornek,
  ozet,
  className,
}: Props) {
  const embedded = useGomuluEkran();
  const Title = embedded ? 'h2' : 'h1';
  const content = (
    <div className="flex flex-wrap items-start justify-between gap-x-6 gap-y-3">
      <div className="grid min-w-0 max-w-3xl flex-1 basis-80 gap-1">
        <div className="flex items-center gap-1.5">
          <Title
            className={classes(
              'min-w-0 break-words font-semibold',
              embedded ? 'text-lg' : 'text-xl tracking-tight',
            )}
          >
            {title}
          </Title>
          {helpTopic !== null && <HelpButton topic={helpTopic} />}
        </div>
        {description && <div className="text-muted">{description}</div>}
      </div>
      {(ornek || actions) && (
        <div className="ml-auto flex flex-wrap items-center justify-end gap-2">
          {ornek && <OrnekGorunumDugmesi ekran={ornek} />}
          {actions}
        </div>
      )}
    </div>
  );
  if (embedded)
    return (
      <div data-gomulu-baslik="1" className={className}>
        {content}
      </div>
    );
  return (
    <>
      <header data-sayfa-hazir="1" className={classes('grid gap-1', className)}>
        <Eyebrow eyebrow={eyebrow} />
        {content}
      </header>
      <EkranOzeti kaynak={ozet} />
    </>
  );
}

/** Where the screen stands in the menu. */
export function Eyebrow({ eyebrow }: { eyebrow?: string }) {
  const trail = useContext(ScreenTrailContext);
  if (trail.length < 2) return eyebrow ? <p className="text-muted text-xs">{eyebrow}</p> : null;
  return (
    <nav
      aria-label={`Konum: ${trail.join(' > ')}`}
      className="flex flex-wrap items-center gap-1 text-muted text-xs"
    >
      {trail.map((name, index) => (
        <Fragment key={name}>
          {index > 0 && <ChevronRightIcon aria-hidden className="size-3" />}
          <span>{name}</span>
        </Fragment>
      ))}
    </nav>
  );
}
