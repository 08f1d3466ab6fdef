/*
 * Turns the rows read from a folder, and the counts kept while reading, into a verdict: a level,
 * one sentence, points to watch and the next steps. Without any row it returns early with advice
 * on which folder to choose. Otherwise it first gathers the problems, which set the level, and
 * then adds remarks that are told but don't affect it. It works from its two arguments and changes
 * neither.
 */
import { counted, type Verdict } from '../../belge/verdict.ts';
import { SINIR_UYARISI } from '../klasor/degerlendirme.ts';
import type { ProgramTanisi } from './program.ts';
import type { KunyeSatiri } from './satir.ts';

export interface OkumaBilgisi {
  program: ProgramTanisi;
  yasakAnahtarSayisi: number;
  atlananKokKunyesi: number;
  arsivdenTamamlanan: number;
  sinirAsildi: boolean;
}

export function kunyeDegerlendirmesi(rows: readonly KunyeSatiri[], read: OkumaBilgisi): Verdict {
  const count = (holds: (row: KunyeSatiri) => boolean) => rows.filter(holds).length;
  // Prepared before the early return, because a search cut short may be the very reason why no
  // firm was found.
  const limit = read.sinirAsildi ? [SINIR_UYARISI] : [];
  if (!rows.length)
    return {
      duzey: 'eksik',
      yargi: 'Bu klasörde listelenecek firma bulunamadı.',
      dikkat: limit,
      yolGosterme: ['Programın kurulu olduğu klasörü (içinde “zirvedata” bulunan klasörü) seçin.'],
    };
  const unread = count(({ durum }) => durum === 'okunamadi');
  const known = count(({ kayit }) => kayit.tur === 'mevcut');
  // Rows without a number are left out, or they would count as repeats of one another. Three rows
  // with the numbers A, A and B give 3 - 2 = 1 merged record.
  const numbers = rows.flatMap(({ kimlikNo }) => kimlikNo ?? []);
  const problems = [
    ...counted(unread, 'firmanın unvanı ya da vergi numarası okunamadı; elle girilmeden aktarılamaz.'),
    ...counted(
      count(({ tamamlama }) => tamamlama === 'icerik'),
      'firmanın unvanı ya da numarası veri dosyasından tamamlandı; doğrulanmalı.',
    ),
    ...counted(
      count(({ yillar }) => !yillar.length),
      'firmanın yıl verisi bulunamadı; yalnız şirket kartı açılabilir.',
    ),
    ...counted(
      numbers.length - new Set(numbers).size,
      'kayıt, aynı vergi numaralı başka bir kayıtla tek firmada birleştirildi.',
    ),
    ...limit,
  ];
  // Only the problems lower the level. Completed archives, skipped files and forbidden keys join
  // the list below without turning "iyi" into "dikkat".
  return {
    duzey: problems.length ? 'dikkat' : 'iyi',
    yargi: `${read.program.etiket} klasöründe ${rows.length} firma kaydı bulundu${known ? ` (${known} tanesi Zevra’da kayıtlı)` : ''}; klasöre hiçbir şey yazılmadı.`,
    dikkat: [
      ...problems,
      ...counted(
        read.arsivdenTamamlanan,
        'firmanın bilgisi Yedek klasöründeki tanıtım arşivinden tamamlandı.',
      ),
      ...counted(
        read.atlananKokKunyesi,
        'tanıtım dosyası bir firma klasöründe olmadığı için listeye alınmadı.',
      ),
      ...counted(read.yasakAnahtarSayisi, 'şifre ya da kullanıcı kodu alanı okunmadan atlandı.'),
    ],
    yolGosterme: [
      ...(unread
        ? ['Okunamayan firmalar için listede “Unvan ve kimlik numarasını elle gir” bağlantısını kullanın.']
        : []),
      'Listeden firmaları ve yılları seçin; siz onaylamadan hiçbir kayıt yazılmaz.',
    ],
  };
}
