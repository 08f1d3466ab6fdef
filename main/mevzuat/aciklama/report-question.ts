/*
 * Answers a question about a report from the report's own rows and, when asked and possible, adds
 * a short generated answer. The report is built anew for each question, flattened to rows and
 * searched for the question's words, and the hits are numbered from 1. Those numbers tie the parts
 * together: the writer gets the same rows under the same numbers, so a citation such as [2] points
 * at the second row that the reader sees. The keyword answer does not depend on the generated one,
 * whose absence or refusal is told by a status in `yz`.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { mevzuatRaporSorusu, RaporYaniti } from '#shared/contracts/mevzuat/aciklama.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { MEVZUAT_RAPOR_KAYNAK_ADLARI, RAPOR_SORUSU } from '#shared/mevzuat/aciklama/adlar.ts';
import { yzCiktisiniDogrula } from '#shared/mevzuat/aciklama/cikti.ts';
import type { AciklamaUretici } from '#shared/mevzuat/aciklama/istek.ts';
import { YZ_KAPALI_ILETISI, YZ_TALIMATI } from '#shared/mevzuat/aciklama/katman.ts';
import { kesit, raporSatirlari } from '#shared/mevzuat/soru/rapor-satirlari.ts';
import { raporSatirlarindaAra } from '#shared/mevzuat/soru/satir-arama.ts';
import {
  MEVZUAT_ANALIZ_REPORT_CODE,
  MEVZUAT_ARASTIRMA_REPORT_CODE,
  MEVZUAT_BULTEN_REPORT_CODE,
} from '#shared/mevzuat/yerler.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { reportRegistry } from '../../rapor/definitions/registry.ts';

type RaporSorusu = InputOf<typeof mevzuatRaporSorusu>;

/** Each report with its parameter that says what it is about. */
const REPORTS = {
  arastirma: [MEVZUAT_ARASTIRMA_REPORT_CODE, 'arastirma'],
  analiz: [MEVZUAT_ANALIZ_REPORT_CODE, 'analiz'],
  bulten: [MEVZUAT_BULTEN_REPORT_CODE, 'ay'],
} as const;

async function raporBelgesi(
  { kaynak, kimlik }: RaporSorusu,
  ctx: ReportBuildContext,
): Promise<ReportDocument> {
  // The pair gives the report's code and the name of its one parameter: `bulten` with kimlik
  // '2026-03' ends in build({ ay: '2026-03' }, ctx).
  const [code, parameter] = REPORTS[kaynak];
  const definition = reportRegistry.get(code);
  if (!definition) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Rapor tanımı'));
  return definition.build({ [parameter]: kimlik }, ctx);
}

export async function raporSorusunuYanitla(
  question: RaporSorusu,
  ctx: ReportBuildContext,
  uretici: AciklamaUretici | null,
): Promise<RaporYaniti> {
  const { satirSiniri, satirMetinSiniri } = RAPOR_SORUSU.value;
  const document = await raporBelgesi(question, ctx);
  const rows = raporSatirlari(document);
  const { satirlar, terimler, ileti } = raporSatirlarindaAra(rows, question.soru, satirSiniri);
  // The cut text, not the whole row, goes both to the reader and to the writer, so the two see the
  // same evidence. Numbers follow the order in which the search returned the rows, not their place
  // in the report.
  const shown = satirlar.map(({ atif, bolum, metin, eslesen }, index) => ({
    no: index + 1,
    atif,
    bolum,
    eslesen,
    metin: kesit(metin, eslesen, satirMetinSiniri),
  }));
  return {
    rapor: { baslik: document.title, satirSayisi: rows.length },
    satirlar: shown,
    terimler,
    ileti,
    yz: await kisaYanit(question, shown, uretici),
    hukukiNot: `${MEVZUAT_RAPOR_KAYNAK_ADLARI[question.kaynak]} satırlarından yanıtlandı. ${MEVZUAT_HUKUKI_NOT}`,
  };
}

async function kisaYanit(
  { soru, yzKullan }: RaporSorusu,
  rows: RaporYaniti['satirlar'],
  uretici: AciklamaUretici | null,
): Promise<RaporYaniti['yz']> {
  const without = (durum: 'kullanilmadi' | 'kapali' | 'reddedildi', ileti: string) => ({
    durum,
    ileti,
    yanit: null,
  });
  // The order of these three checks decides the status. A question that declines generation is
  // 'kullanilmadi' even with no writer set, while one without hits is 'kapali' when there is no
  // writer and 'kullanilmadi' when there is one.
  if (!yzKullan)
    return without(
      'kullanilmadi',
      'Yanıt yalnız raporun satırlarındaki anahtar sözcük eşleşmesinden oluştu; yapay zekâ kullanılmadı.',
    );
  if (!uretici) return without('kapali', YZ_KAPALI_ILETISI);
  if (!rows.length)
    return without(
      'kullanilmadi',
      'Raporda eşleşen satır olmadığı için yapay zekâya sorulmadı; yapay zekâ rapor dışına çıkmaz.',
    );
  const kaynaklar = rows.map(({ no, atif, metin }) => ({ no, atif, metin }));
  const text = await uretici({ gorev: 'rapor-sorusu', talimat: YZ_TALIMATI, soru, kaynaklar });
  // The check gets the very sources that the writer was given, with the question beside them; a
  // text that fails is dropped and only the reason is returned.
  const checked = yzCiktisiniDogrula(text, kaynaklar, [soru, ...rows.map(({ metin }) => metin)]);
  return checked.ok
    ? {
        durum: 'uretildi',
        ileti:
          'Kısa yanıt yalnız yukarıdaki rapor satırlarına dayanır; sayı bekçisinden ve atıf kuralından geçti.',
        yanit: checked.metin,
      }
    : without('reddedildi', checked.neden);
}
