// A field that was filled from a suggestion remembers where its value came from, until someone types over it.
import type { Suggestion } from '#shared/contracts/karar/yatirim.ts';
import type { AcceptedSuggestion } from '#shared/karar/yatirim/analysis/inputs.ts';
import type { Values } from './values.ts';

export interface Badge {
  /** What was written into the field. */
  text: string;
  /** Of an amount: in another one the same figure is another amount. */
  currency: string | null;
  /** What the badge reads. */
  caption: string;
  accepted: AcceptedSuggestion;
}

export type Badges = Readonly<Partial<Record<string, Badge>>>;

export type Offer = Omit<Suggestion, 'field'>;

/** Whether the field still holds what was suggested. */
export const isKept = (field: string, badge: Badge, values: Values): boolean =>
  badge.text === values[field] && (badge.currency === null || badge.currency === values.currency);

/** As `amount` writes it; a rate has no end like that, but for the rarest. */
const AMOUNT = /,\d\d$/;

export function badgeOf(
  field: string,
  { label, sourceLabel, figure }: Offer,
  text: string,
  display: string,
  currency: string,
): Badge {
  const [first] = figure.sources;
  const source = first
    ? { ...first, label: `${sourceLabel}: ${first.label}` }
    : { kind: 'girdi', id: field, label: sourceLabel };
  return {
    text,
    currency: figure.unit === 'para' ? currency : null,
    caption: `${sourceLabel}: ${label} ${display}`,
    accepted: { field, label, source },
  };
}

/** A stored suggestion goes back as it came. */
export const badgesFrom = (suggestions: readonly AcceptedSuggestion[], values: Values): Badges =>
  Object.fromEntries(
    suggestions.flatMap((accepted) => {
      const text = values[accepted.field];
      return text
        ? [
            [
              accepted.field,
              {
                text,
                currency: AMOUNT.test(text) ? (values.currency ?? null) : null,
                accepted,
                caption: `Kayıtlı öneri: ${accepted.label} ${accepted.source.label}`,
              },
            ],
          ]
        : [];
    }),
  );

export const acceptedOf = (badges: Badges, values: Values): AcceptedSuggestion[] =>
  Object.entries(badges).flatMap(([field, badge]) =>
    badge && isKept(field, badge, values) ? badge.accepted : [],
  );
