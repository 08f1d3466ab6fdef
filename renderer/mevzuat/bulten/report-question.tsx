/*
 * Lets the user pick one report, the bulletin on show or any listed research or Gazette analysis,
 * then print it or ask about it. The three sources are first brought into one common shape, so the
 * select, the print button and the question box all work from the same chosen entry. The bulletin
 * comes from the props and is therefore there before the other lists load.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { BultenOnizlemesi } from '#shared/contracts/mevzuat/bulten.ts';
import {
  MEVZUAT_ANALIZ_REPORT_CODE,
  MEVZUAT_ARASTIRMA_REPORT_CODE,
  MEVZUAT_BULTEN_REPORT_CODE,
} from '#shared/mevzuat/yerler.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { RaporSorusu } from '../kit/rapor-sorusu.tsx';

/** A report on one subject, to be printed or asked. */
interface Rapor {
  kaynak: 'bulten' | 'arastirma' | 'analiz';
  /**
   * The month for the bulletin, the record's id for the other two. It is the select's value and
   * the search key, so it has to be unique across all three kinds.
   */
  kimlik: string;
  label: string;
  code: string;
  params: Record<string, string>;
}

/** Questions about any report on legislation: the bulletin, a research, an analysis of the Gazette. */
export function ReportQuestion({ onizleme: { ay, etiket, yz } }: { onizleme: BultenOnizlemesi }) {
  const { reasonFor } = usePermission();
  // Empty until the user picks something, which matches no report and so leads to the bulletin.
  const [chosen, setChosen] = useState('');
  const researches = useApiQuery('mevzuat.arastirmaListe', {}).data?.arastirmalar ?? [];
  const analyses = useApiQuery('mevzuat.analizListe', {}).data?.analizler ?? [];
  const bulletin: Rapor = {
    kaynak: 'bulten',
    kimlik: ay,
    label: `Bülten: ${etiket}`,
    code: MEVZUAT_BULTEN_REPORT_CODE,
    params: { ay },
  };
  const reports: readonly Rapor[] = [
    bulletin,
    ...researches.map(({ id, konu }) => ({
      ...({ kaynak: 'arastirma', kimlik: id, code: MEVZUAT_ARASTIRMA_REPORT_CODE } as const),
      label: `Araştırma: ${konu}`,
      params: { arastirma: id },
    })),
    ...analyses.map(({ id, baslik }) => ({
      ...({ kaynak: 'analiz', kimlik: id, code: MEVZUAT_ANALIZ_REPORT_CODE } as const),
      label: `Gazete analizi: ${baslik}`,
      params: { analiz: id },
    })),
  ];
  // The fallback also covers a choice that no longer exists: if "2024-03" was picked and the page
  // moves on to 2024-04, nothing matches and the new month's bulletin is taken. The select shows
  // report.kimlik, not chosen, so it agrees with what is printed.
  const report = reports.find(({ kimlik }) => kimlik === chosen) ?? bulletin;
  // The question box is keyed by the report, so another report gets a fresh one and a question or
  // answer held there does not carry over.
  return (
    <Card
      title="Raporlar ve sorular"
      description="Bir mevzuat raporunu alın ya da ona soru sorun; yanıt yalnız o raporun satırlarından verilir."
    >
      <div className="flex flex-wrap items-end gap-3">
        <SelectField
          className="min-w-64 flex-1"
          label="Rapor"
          value={report.kimlik}
          options={reports.map(({ kimlik, label }) => ({ value: kimlik, label }))}
          onChange={setChosen}
        />
        <RaporAlDugmesi
          code={report.code}
          params={report.params}
          baslik={report.label}
          disabledReason={reasonFor('export', 'uyum')}
        />
      </div>
      <RaporSorusu key={report.kimlik} kaynak={report.kaynak} kimlik={report.kimlik} yzAcik={yz.acik} />
    </Card>
  );
}
