/*
 * Shows the years of one firm as labelled check boxes, with the import state or voucher count
 * beside each and fuller facts in its title. The choice is not held here: `chosen` comes in and
 * each tick goes out through onChange. Which boxes are open is decided by the same tests as the
 * bulk choices, so both agree on what can be added.
 */
import { classes } from '#kit/classes.ts';
import { Checkbox } from '#kit/primitives/choice.tsx';
import type { KunyeSatiri, YilSatiri } from '#shared/kaynak/kunye/satir.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { secilebilirMi, tamamMi } from './selection.ts';

/**
 * A missing end of the range shows as a question mark, so the other end can still be read.
 */
const dateOf = (date: string | null) => (date ? formatDateTR(date) : '?');

/**
 * Only null gives the waiting text; a count of 0 is a known count and is shown as such.
 */
export const yearFacts = ({ fisSatiri, ilkTarih, sonTarih }: YilSatiri): string =>
  `${fisSatiri ?? BILGI_BEKLENIYOR} fiş · ${dateOf(ilkTarih)} – ${dateOf(sonTarih)}`;

/** None for a year whose import has not begun. */
export function yearProgress(year: YilSatiri): { durum: 'eklendi' | 'yarim'; text: string } | null {
  // Must come before the test below, because a finished year is `eklendi` too. An added year with
  // a trial balance but neither analysis nor `defter` falls through to 'yarim', and its box stays
  // open for another try.
  if (tamamMi(year)) return { durum: 'eklendi', text: 'Zaten eklendi' };
  return year.eklendi ? { durum: 'yarim', text: 'Yarım kaldı — yeniden dene' } : null;
}

/**
 * A missing count is taken as one backup, so the part about several appears from two on.
 */
function backupNote({ kaynakDosya, yedekSayisi = 1 }: YilSatiri): string {
  const several = yedekSayisi > 1 ? `; ${yedekSayisi} yedek var, en yenisi seçildi` : '';
  return `Bu yıl firma klasöründe değil, Yedek klasöründeki yedekten (${kaynakDosya}) geliyor${several}. Aktarım yedeğin salt okunur kopyası üzerinden yapılır; yedek dosyası değişmez.`;
}

interface Props {
  row: KunyeSatiri;
  chosen: readonly number[];
  onChange(yil: number, on: boolean): void;
}

export function YilCipleri({ row, chosen, onChange }: Props) {
  if (!row.yillar.length) return <span className="text-muted text-xs">{BILGI_BEKLENIYOR}</span>;
  // Beside a company that is there, what matters is which years it still lacks.
  const addable = row.kayit.tur === 'mevcut' ? ' · eklenebilir' : '';
  return (
    <div data-yil-cipleri className="flex flex-wrap gap-1.5">
      {row.yillar.map((year) => {
        const { yil, fisSatiri } = year;
        const progress = yearProgress(year);
        // Independent of the progress: a half-done year can be chosen as well, but its data
        // attribute then shows 'yarim' and not 'secili'.
        const isChosen = chosen.includes(yil);
        return (
          // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is a button
          <label
            key={yil}
            data-yil-durum={progress?.durum ?? (isChosen ? 'secili' : 'bos')}
            title={`${yearFacts(year)} · ${year.kaynakDosya}`}
            className={classes(
              'flex items-center gap-1.5 rounded-md border px-2 py-1 text-xs',
              isChosen && 'border-accent bg-accent-soft',
              tamamMi(year) && 'opacity-60',
            )}
          >
            <Checkbox
              aria-label={`${row.unvan ?? 'Firma'} ${yil} yılını seç`}
              disabled={tamamMi(year) || !secilebilirMi(row)}
              checked={isChosen}
              onCheckedChange={(on) => onChange(yil, on === true)}
            />
            <span className="font-medium tabular-nums">{yil}</span>
            {year.yedekten && (
              <span data-yedekten title={backupNote(year)} className="rounded-sm bg-sunken px-1">
                Yedekten
              </span>
            )}
            <span className="text-muted">
              {progress?.text ?? `${fisSatiri === null ? 'veri var' : `${fisSatiri} fiş`}${addable}`}
            </span>
          </label>
        );
      })}
    </div>
  );
}
