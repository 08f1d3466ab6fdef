/*
 * Compares the trial balance with the journal, first by total debit and credit and then by main
 * account. Without either book it returns early with a reason and no rows. Each amount gets a row
 * per side, debit and credit, whose keys and groups findings.ts relies on to tell totals from
 * accounts.
 */
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { formatInteger } from '#shared/text/display.ts';
import { defterYok, type Hareket, para, type TurSonucu, turuKarsilastir, tutarOf, YONLER } from './kind.ts';

export interface MizanYevmiyeGirdisi {
  mizan: (Hareket & { kaynak: SourceRef; etiket: string }) | null;
  mizanYokNedeni?: string;
  yevmiye: (Hareket & { kaynak: SourceRef; satir: number }) | null;
  yevmiyeYokNedeni?: string;
  /** The main accounts of both books; one that a book lacks counts as zero there. */
  hesaplar: readonly { kod: string; mizan: Hareket | undefined; yevmiye: Hareket | undefined }[];
}

const WORDS = { borc: 'borç', alacak: 'alacak' } as const;
const TOTALS = { borc: 'Toplam borç', alacak: 'Toplam alacak' } as const;

export function mizanYevmiyeKarsilastir({
  mizan,
  mizanYokNedeni,
  yevmiye,
  yevmiyeYokNedeni,
  hesaplar,
}: MizanYevmiyeGirdisi): TurSonucu {
  const tur = 'mizan_yevmiye';
  if (!mizan) return defterYok(tur, mizanYokNedeni ?? 'Seçili dönemde karşılaştırılacak mizan yok.');
  // The trial balance is known by now, so its label goes along with the reason.
  if (!yevmiye)
    return defterYok(
      tur,
      yevmiyeYokNedeni ??
        'Seçili dönemde saklanmış yevmiye yok; yevmiye muhasebe programından aktarılınca karşılaştırma yapılır.',
      mizan.etiket,
    );
  // The totals come from the books' own figures, not from adding up the accounts, so an account
  // missing from the list can still show as a difference in the totals. Both rows of an account
  // share its code as group: 120 gives the keys 120:borc and 120:alacak. If only the journal has
  // that account, its left side is 0.
  return turuKarsilastir(tur, {
    kaynakEtiketi: mizan.etiket,
    notlar: [
      `${formatInteger(yevmiye.satir)} yevmiye satırı ana hesap bazında toplanıp mizanın dönem borç ve alacak toplamlarıyla karşılaştırıldı.`,
    ],
    kalemler: [
      ...YONLER.map((yon) => ({
        anahtar: `toplam:${yon}`,
        etiket: TOTALS[yon],
        grup: 'toplam',
        sol: para(tutarOf(mizan, yon), mizan.kaynak),
        sag: para(tutarOf(yevmiye, yon), yevmiye.kaynak),
      })),
      ...hesaplar.flatMap(({ kod, ...books }) =>
        YONLER.map((yon) => ({
          anahtar: `${kod}:${yon}`,
          etiket: `${kod} hesabı · ${WORDS[yon]}`,
          grup: kod,
          sol: para(
            tutarOf(books.mizan, yon),
            src('mizan', kod, `Mizan · ${kod} hesabı`, { table: 'trial_balance_lines' }),
          ),
          sag: para(
            tutarOf(books.yevmiye, yon),
            src('kayit', kod, `Yevmiye · ${kod} hesabı`, { table: 'journal_lines' }),
          ),
        })),
      ),
    ],
  });
}
