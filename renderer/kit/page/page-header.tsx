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
  /** What the screen is about, to be chosen: a run, an account. It stands between the title and the strip. */
  choice?: ReactNode;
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
  choice,
  eyebrow,
  helpTopic,
  ornek,
  ozet,
  className,
}: Props) {
  const embedded = useGomuluEkran();
  const Title = embedded ? 'h2' : 'h1';
  const content = (
    <div className="grid grid-cols-1">
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2">
        <div className="flex min-w-0 items-center gap-1.5">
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
        {(ornek || actions) && (
          <div className="ml-auto flex flex-wrap items-center justify-end gap-2">
            {ornek && <OrnekGorunumDugmesi ekran={ornek} />}
            {actions}
          </div>
        )}
      </div>
      {description && <Description strip={!embedded && ozet !== false}>{description}</Description>}
      {choice && <div className="mt-2">{choice}</div>}
    </div>
  );
  if (embedded)
    return (
      <div data-gomulu-baslik="1" className={className}>
        {content}
      </div>
    );
  return (
    <div className="grid min-w-0 grid-cols-1 gap-2">
      <header data-sayfa-hazir="1" className={classes('grid grid-cols-1', className)}>
        <Eyebrow eyebrow={eyebrow} />
        {content}
      </header>
      <EkranOzeti kaynak={ozet} />
    </div>
  );
}

/** A text keeps to one line; the pointer and the screen's help tell the rest. In a low window the strip does. */
function Description({ children, strip }: { children: ReactNode; strip: boolean }) {
  const text = typeof children === 'string' ? children : undefined;
  return (
    <div
      title={text}
      className={classes('text-muted text-sm', text && 'truncate', text && strip && 'low:hidden')}
    >
      {children}
    </div>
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
