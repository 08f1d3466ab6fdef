/*
 * Lays one column over a backdrop and puts the caller's content into its card, with brand name and
 * logo read from the theme. The heading is a component of its own, so each screen places it inside
 * the card itself.
 */
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { BrandMark } from '#kit/page/brand-mark.tsx';
import { useTheme } from '#kit/theme/theme.ts';
import { MorningLines } from './morning-lines.tsx';

interface Props {
  /** For the first-run wizard, whose steps need more room. */
  wide?: boolean;
  children: ReactNode;
}

/** The frame of every screen before the work area: brand, card, and what happens to the data. */
export function AuthLayout({ wide = false, children }: Props) {
  const { brandName, logoDataUrl } = useTheme();
  // The top padding centres the card roughly but has a floor. With a 16px rem, a 900px window
  // gives 450 - 352 = 98px; at 700px the sum is -2px, so 1.5rem (24px) applies and the column
  // scrolls.
  return (
    <div className="relative isolate grid h-dvh overflow-y-auto overflow-x-hidden">
      <MorningLines />
      <main
        className={classes(
          'mx-auto grid w-full content-start gap-6 px-6 pt-[max(1.5rem,calc(50vh-22rem))] pb-8',
          wide ? 'max-w-[44rem]' : 'max-w-[26rem]',
        )}
      >
        <div className="flex items-center gap-3">
          <BrandMark logoDataUrl={logoDataUrl} size={44} />
          <div className="min-w-0">
            <p className="break-words font-semibold text-xl tracking-tight">{brandName}</p>
            <p className="text-muted">Defterden karara, tek masada</p>
          </div>
        </div>
        <section className="rounded-lg border bg-surface p-6 shadow-floating">{children}</section>
        <p className="text-muted text-xs">
          Veriler yalnız bu bilgisayarda saklanır. Zevra bir karar destek aracıdır; resmî derecelendirme,
          bağımsız denetim veya mali müşavirlik hizmeti yerine geçmez.
        </p>
      </main>
    </div>
  );
}

interface HeadingProps {
  title: string;
  /**
   * Rendered inside a p element, so pass text or inline elements; a block such as a div would be
   * invalid there.
   */
  children?: ReactNode;
}

export function AuthHeading({ title, children }: HeadingProps) {
  return (
    <header className="grid gap-1">
      <h1 className="font-semibold text-xl tracking-tight">{title}</h1>
      {children && <p className="text-muted">{children}</p>}
    </header>
  );
}
