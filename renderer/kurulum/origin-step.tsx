/*
 * Renders the data origins as toggle cards, several of which can be pressed at once, and below
 * them a notice on what the present choice leads to. The chosen list lives in the parent; a press
 * sends a new list there.
 */
import { classes } from '#kit/classes.ts';
import { Notice } from '#kit/fields/notice.tsx';
import { isSqlProgram, KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import {
  SETUP_DATA_ORIGIN_LABELS,
  SETUP_DATA_ORIGINS,
  type SetupDataOrigin,
} from '#shared/sirket/setup/wizard.ts';
import { ORIGIN_CARDS } from './origins.ts';

interface Props {
  origins: readonly SetupDataOrigin[];
  /**
   * A newly pressed card goes to the end of the list, so the list keeps the order of choice. That
   * order decides which program gets connected.
   */
  onChange(origins: readonly SetupDataOrigin[]): void;
}

/**
 * For ['dosya', 'gms', 'zirve'] the filter leaves 'gms' and 'zirve': the text names the first and
 * adds that the other needs another run of the wizard.
 */
function whatFollows(origins: readonly SetupDataOrigin[]): string {
  const [program, another] = origins.filter(isSqlProgram);
  if (!program)
    return 'Program bağlantısı seçilmedi; program adımları atlanır ve bitişte seçtiğiniz ekranın düğmesi görünür.';
  const several = another
    ? ' Birden fazla program seçtiniz; bu sihirbazda ilki bağlanır, diğerini sihirbazı yeniden açarak bağlayabilirsiniz.'
    : '';
  return `${KAYNAK_PROGRAM_LABELS[program]} seçildi: sonraki adımlarda program bu bilgisayarda bulunur, firmalar seçilir, salt okunur kullanıcı açılır ve ilk mizan alınır.${several}`;
}

/** Asks where the company's data will come from. */
export function OriginStep({ origins, onChange }: Props) {
  return (
    <div className="grid grid-cols-2 gap-3">
      {SETUP_DATA_ORIGINS.map((origin) => {
        // Renamed with a capital letter because JSX takes a lowercase tag for an HTML element.
        const { icon: Icon, text } = ORIGIN_CARDS[origin];
        const chosen = origins.includes(origin);
        return (
          <button
            key={origin}
            type="button"
            aria-pressed={chosen}
            onClick={() =>
              onChange(chosen ? origins.filter((other) => other !== origin) : [...origins, origin])
            }
            className={classes(
              'grid content-start gap-1.5 rounded-lg border p-4 text-left transition-colors hover:bg-hover',
              chosen && 'border-accent bg-accent-soft',
            )}
          >
            <span className="flex items-center gap-2 font-semibold">
              <Icon aria-hidden className="size-4 text-accent" />
              {SETUP_DATA_ORIGIN_LABELS[origin]}
            </span>
            <span className="text-muted text-sm">{text}</span>
          </button>
        );
      })}
      {origins.length > 0 && <Notice className="col-span-2">{whatFollows(origins)}</Notice>}
    </div>
  );
}
