/*
 * Holds the building blocks of the overview cards. Katman is a titled layer whose Panels wrap in
 * rows; inside a Panel, Items holds Item rows, and Amount is an Item showing a money figure. Panel
 * chooses what to show from the card's state: 'kilitli', 'bekliyor' or 'dolu'. Links to screens
 * are checked against the route registry before they get their header place or button look.
 */
import { LockIcon } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { Figure } from '#kit/figures/figure.tsx';
import type { FigureRecord } from '#kit/figures/format-figure.ts';
import { buttonVariants } from '#kit/primitives/button.tsx';
import type { CardLink, CardState } from '#shared/ozet/overview/card-state.ts';
import { ArrowLink } from '../app/links/arrow-link.tsx';
import { useOpenSource } from '../app/links/use-links.ts';
import { hasScreen } from '../app/routes/registry.ts';

/**
 * Includes the fields of CardState as optional ones, so a card's state, message and first step can
 * be passed straight on. Without a state, Panel takes 'dolu' and shows its children.
 */
interface Props extends Partial<CardState> {
  title: string;
  description?: ReactNode;
  link?: CardLink | null;
  linkLabel?: string;
  /** Takes the whole width of its layer. */
  wide?: boolean;
  children?: ReactNode;
}

/** The frame of a card: a waiting one shows its first step and a closed one its reason, neither its content. */
export function Panel({
  title,
  description,
  state = 'dolu',
  message,
  firstStep,
  link,
  linkLabel = 'Ekrana git',
  wide,
  children,
}: Props) {
  // A locked card drops its header link even when one is given, and falls back to a standard
  // sentence if it has no message. A first step appears in two states: as a button with its
  // description below while waiting, and as a small text link under the content when filled.
  return (
    <section
      aria-label={title}
      data-state={state}
      className={classes(
        'grid min-w-0 content-start gap-3 rounded-lg border bg-surface p-4 text-sm shadow-raised',
        state === 'kilitli' && 'bg-sunken text-muted',
        wide ? 'basis-full' : 'grow basis-96',
      )}
    >
      <header className="grid gap-0.5">
        <div className="flex items-baseline justify-between gap-3">
          <h3 className="font-semibold text-base">{title}</h3>
          {link && state !== 'kilitli' && hasScreen(link.path) && (
            <ArrowLink link={link} className="shrink-0">
              {linkLabel}
            </ArrowLink>
          )}
        </div>
        {description && <p className="text-muted text-xs">{description}</p>}
      </header>
      {state === 'kilitli' && (
        <p className="flex items-center gap-2">
          <LockIcon aria-hidden className="size-4 shrink-0" />
          {message ?? 'Bu kart kullanıcınız için kapalıdır.'}
        </p>
      )}
      {state === 'bekliyor' && <p>{message}</p>}
      {state === 'bekliyor' && firstStep && (
        <div className="grid justify-items-start gap-1">
          <ArrowLink
            link={firstStep}
            className={classes(
              hasScreen(firstStep.path) && buttonVariants({ variant: 'outline', size: 'sm' }),
            )}
          >
            {firstStep.title}
          </ArrowLink>
          <p className="text-muted text-xs">{firstStep.description}</p>
        </div>
      )}
      {state === 'dolu' && (
        <>
          {message && <p className="text-muted">{message}</p>}
          {children}
          {firstStep && (
            <ArrowLink
              link={firstStep}
              className="text-xs"
            >{`${firstStep.title}: ${firstStep.description}`}</ArrowLink>
          )}
        </>
      )}
    </section>
  );
}

export function Katman({
  baslik,
  testId,
  children,
}: {
  baslik: string;
  testId: string;
  children: ReactNode;
}) {
  // The flex row works with the widths set in Panel: ordinary cards start at the same basis and
  // grow to fill the row, while a wide one takes a full row.
  return (
    <section aria-label={baslik} data-testid={testId} className="grid gap-2">
      <h2 className="font-medium text-muted text-xs uppercase tracking-wide">{baslik}</h2>
      <div className="flex flex-wrap gap-4">{children}</div>
    </section>
  );
}

/** The counts of a card in one line. */
export const Counts = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap items-center gap-2">{children}</div>
);

/**
 * The list hides itself when it has no child elements, so callers can pass an empty array without
 * leaving a blank block.
 */
export const Items = ({ testId, children }: { testId?: string; children: ReactNode }) => (
  <ul data-testid={testId} className="divide-y empty:hidden">
    {children}
  </ul>
);

/**
 * The title of a plain li is a text attribute; it is removed here so that title can be any node.
 */
interface ItemProps extends Omit<ComponentProps<'li'>, 'title'> {
  before?: ReactNode;
  title: ReactNode;
  /** The parts of the muted line below the title; absent ones are left out. */
  details?: readonly (string | null | false)[];
}

/** A record of a card's list; its children stand at the right. */
export function Item({ before, title, details = [], children, ...rest }: ItemProps) {
  // The rest is spread after className, so a className from the caller replaces the row's classes
  // instead of adding to them. Empty details fall out before joining: 'A', null, 'B' gives 'A ·
  // B'.
  return (
    <li className="flex items-center gap-2 py-1.5" {...rest}>
      {before}
      <div className="min-w-0 flex-1">
        {title}
        <p className="text-muted text-xs">{details.filter(Boolean).join(' · ')}</p>
      </div>
      {children && <div className="flex shrink-0 items-center gap-2 tabular-nums">{children}</div>}
    </li>
  );
}

/** A title that leads to its record, where there is a way. */
export function ItemTitle({
  onOpen,
  hint,
  children,
}: {
  /**
   * False and null are allowed so that a caller can pass the result of a check such as
   * canOpen(route) && handler directly.
   */
  onOpen?: (() => void) | false | null;
  hint?: string;
  children: string;
}) {
  // Without a handler the title is a span, so the keyboard does not stop at something that does
  // nothing.
  if (!onOpen) return <span title={hint}>{children}</span>;
  return (
    <button
      type="button"
      title={hint}
      className="rounded-sm text-left hover:text-accent hover:underline"
      onClick={onOpen}
    >
      {children}
    </button>
  );
}

interface AmountProps extends Pick<ItemProps, 'details'> {
  label: string;
  value: FigureRecord;
  currency?: string;
  strong?: boolean;
}

export function Amount({ label, value, currency, details, strong }: AmountProps) {
  const openSource = useOpenSource();
  // Names what is lacking only if the value is null and the missing list has entries: ['kur',
  // 'vade'] gives 'kur, vade eksik'. An amount of zero is a real value and adds no note. The note
  // goes after the caller's own details.
  const lacking = value.value === null && value.missing?.length ? `${value.missing.join(', ')} eksik` : null;
  return (
    <Item title={label} details={lacking ? [...(details ?? []), lacking] : details}>
      <Figure
        value={value}
        format="money"
        currency={currency}
        onOpenSource={openSource}
        className={classes(strong && 'font-semibold text-lg')}
      />
    </Item>
  );
}
