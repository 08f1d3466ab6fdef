/*
 * Reports for each group of duties how far the program has screens for it. buildKapsam walks
 * through the groups in their fixed order, has decisionOf judge the rows of each, and adds names,
 * screens and a tally of the decisions.
 */
import { YUKUMLULUKLER, type Yukumluluk } from './catalogue.ts';
import { countsOf } from './evaluate.ts';
import {
  GRUPLAR,
  KAPSAM_KARAR_ADLARI,
  KAPSAM_KARARLARI,
  MERKEZ_GRUP_ADLARI,
  MERKEZ_SURUMU,
} from './vocabulary.ts';

/**
 * Group B has four duties, one of them without a screen, which gives 'tamamlanacak'; 'eklenecek'
 * needs a group with no screen at all.
 */
function decisionOf(rows: readonly Yukumluluk[]) {
  const outside = rows.filter(({ ekran }) => !ekran);
  if (!outside.length)
    return {
      karar: 'mevcut',
      gerekce: 'Gruptaki her işin programda bir ekranı var.',
      sonraki: null,
    } as const;
  return {
    karar: outside.length < rows.length ? 'tamamlanacak' : 'eklenecek',
    gerekce: `Gruptaki ${rows.length} işin ${outside.length} tanesi için programda ekran yok.`,
    sonraki: `Program dışında izleyin: ${outside.map(({ baslik }) => baslik).join('; ')}.`,
  } as const;
}

/** Read off the catalogue, so that it can't promise a screen that isn't there. */
export function buildKapsam() {
  const kararlar = GRUPLAR.map((grup) => {
    const rows = YUKUMLULUKLER.filter((row) => row.grup === grup);
    const decision = decisionOf(rows);
    // Duties may share a screen, so the Set names each once; null names vanish in flatMap.
    return {
      kod: `KAPSAM-${grup}`,
      grup,
      baslik: MERKEZ_GRUP_ADLARI[grup],
      ...decision,
      kararAdi: KAPSAM_KARAR_ADLARI[decision.karar],
      kanit: [...new Set(rows.flatMap(({ ekranAdi }) => ekranAdi ?? []))],
      satirlar: rows.map(({ kod }) => kod),
    };
  });
  return {
    surum: MERKEZ_SURUMU,
    kararlar,
    sayim: countsOf(
      KAPSAM_KARARLARI,
      kararlar.map(({ karar }) => karar),
    ),
  };
}
