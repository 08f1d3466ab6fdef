/*
 * Words the outcome of matching a folder of plates: a level, a judgement, points to heed and what
 * to do next. It works only from the finished table and writes nothing itself.
 */
import { counted, type Verdict } from '../verdict.ts';
import type { LevhaTablosu } from './tablo.ts';

/** What a folder of plates comes to. */
export function levhaDegerlendirmesi(
  { kalemler, sayilar, eksikLevhali, vknYokFirmaSayisi }: LevhaTablosu,
  sinirAsildi: boolean,
): Verdict {
  const { toplam, eslesti, eslesmedi, okunamadi } = sayilar;
  // Without a single plate the other figures say nothing, so the advice is to choose another
  // folder.
  if (!toplam)
    return {
      duzey: 'eksik',
      yargi: 'Seçilen klasörde PDF ya da görüntü (PNG, JPEG, WebP) dosyası bulunamadı.',
      dikkat: [],
      yolGosterme: ['Vergi levhalarını indirdiğiniz klasörü seçin.'],
    };
  const onaylanabilir = kalemler.filter((row) => row.onaylanabilir).length;
  // Whatever lands in this list also lowers the level from "iyi" to "dikkat", even if it is only
  // that the file limit was passed while every plate matched.
  const dikkat = [
    ...counted(okunamadi, 'levha okunamadı; nedeni tabloda yazıyor.'),
    ...counted(eslesmedi, 'levha hiçbir şirket ya da firmayla eşleşmedi (vergi numarası kayıtlı değil).'),
    ...counted(eksikLevhali.length, 'firmanın bu klasörde levhası yok.'),
    ...counted(vknYokFirmaSayisi, 'firmanın vergi numarası bilinmediği için levha eşleştirmesi yapılamadı.'),
    ...counted(
      kalemler.filter((row) => row.oncelikCelismesi).length,
      'levhada şirket kartında daha yüksek öncelikli ya da daha yeni onaylı bir NACE kaynağı var; yazmak için açık izin gerekir.',
    ),
    ...(sinirAsildi ? ['Klasörde çok dosya olduğu için yalnız ilk dosyalar okundu.'] : []),
  ];
  // The advice depends on the approvable rows alone: with none, it points to the tax numbers
  // instead of the approve button.
  return {
    duzey: dikkat.length ? 'dikkat' : 'iyi',
    yargi: `${toplam} levha okundu: ${eslesti} eşleşti, ${eslesmedi} eşleşmedi, ${okunamadi} okunamadı; hiçbir kayıt henüz yazılmadı.`,
    dikkat,
    yolGosterme: [
      onaylanabilir
        ? `${onaylanabilir} NACE önerisini işaretleyip "Seçilenleri onayla"ya basın; onaylamadığınız hiçbir şey yazılmaz.`
        : 'Onaylanabilir NACE önerisi yok; eşleşmeyen levhalar için şirket kartındaki vergi numarasını denetleyin.',
    ],
  };
}
