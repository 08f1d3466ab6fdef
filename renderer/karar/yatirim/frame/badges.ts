// A field that was filled from a suggestion remembers where its value came from, until someone types over it.
import type { Suggestion } from '#shared/contracts/karar/yatirim.ts';
import type { AcceptedSuggestion } from '#shared/karar/yatirim/analysis/inputs.ts';
import type { Values } from './values.ts';

export interface Badge {
  /** What was written into the field. */
  text: string;
  /** What the badge reads. */
  caption: string;
  accepted: AcceptedSuggestion;
}

export type Badges = Readonly<Partial<Record<string, Badge>>>;

export type Offer = Omit<Suggestion, 'field'>;

export function badgeOf(
  field: string,
  { label, sourceLabel, figure }: Offer,
  text: string,
  display: string,
): Badge {
  const [first] = figure.sources;
  const source = first
    ? { ...first, label: `${sourceLabel}: ${first.label}` }
    : { kind: 'girdi', id: field, label: sourceLabel };
  return { text, caption: `${sourceLabel}: ${label} ${display}`, accepted: { field, label, source } };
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
              { text, accepted, caption: `Kayıtlı öneri: ${accepted.label} ${accepted.source.label}` },
            ],
          ]
        : [];
    }),
  );

export const acceptedOf = (badges: Badges, values: Values): AcceptedSuggestion[] =>
  Object.entries(badges).flatMap(([field, badge]) =>
    badge && badge.text === values[field] ? badge.accepted : [],
  );
