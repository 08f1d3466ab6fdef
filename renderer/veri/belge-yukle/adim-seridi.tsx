import { classes } from '#kit/classes.ts';

export const BELGE_ADIMLARI = ['Dosya', 'Tür', 'Yükleme'] as const;

const stateOf = (index: number, active: number) =>
  index < active ? 'tamam' : index === active ? 'simdi' : 'bekliyor';

/** Where the user is between picking a document and having it loaded. */
export function AdimSeridi({ etkin }: { etkin: number }) {
  return (
    <ol aria-label="Yükleme adımları" className="flex flex-wrap gap-2 text-sm">
      {BELGE_ADIMLARI.map((ad, index) => {
        const durum = stateOf(index, etkin);
        return (
          <li
            key={ad}
            data-durum={durum}
            aria-current={durum === 'simdi' ? 'step' : undefined}
            className={classes(
              'rounded-full border px-3 py-0.5',
              durum === 'simdi' ? 'border-accent bg-accent-soft font-medium text-accent' : 'text-muted',
            )}
          >
            {index + 1}. {ad}
            {durum === 'tamam' && ' ✓'}
          </li>
        );
      })}
    </ol>
  );
}
