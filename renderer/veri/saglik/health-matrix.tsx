/*
 * Draws a table with a line per company period and a column per kind of data, and below it the
 * detail of the cell that was clicked. SaglikMatrisi flattens the query result with
 * matrisSatirlari and keeps the selection; HucreAyrintisi looks up that cell and offers the way to
 * fill it. Leaving through one of its own buttons first moves the app to the line's company and
 * period, because the target screens are opened without naming either.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';
import { classes } from '#kit/classes.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { TONE_CLASS } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { SirketSagligi } from '#shared/contracts/kaynak/veri-sagligi.ts';
import {
  VERI_SAGLIGI_SUTUN_ADLARI,
  VERI_SAGLIGI_SUTUNLARI,
  type VeriSagligiSutunu,
} from '#shared/data/period-health.ts';
import { YeniMizanRozeti } from '../../analiz/frame/new-draft-badge.tsx';
import { useAppContext } from '../../app/context/app-context.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { useGoTo } from '../../app/links/use-links.ts';
import { defterEsasli, type MatrisSatiri, matrisSatirlari } from './health-summary.ts';

/**
 * The symbol and the word tell the states apart without relying on colour. The word is also part
 * of the cell's accessible name, as in 'Bakkal, 2024, Analiz: Yok'.
 */
const HUCRE_GORUNUMU = {
  var: { ton: 'success', simge: '✓', ad: 'Var' },
  yok: { ton: 'neutral', simge: '○', ad: 'Yok' },
  bayat: { ton: 'warning', simge: '!', ad: 'Eski' },
  gerekmez: { ton: 'neutral', simge: '–', ad: 'Gerekmez' },
} as const;

/**
 * Named once because it is also compared below: if the main button already leads here, as for a
 * missing 'yevmiye', the second button 'Şimdi aktar' is not shown.
 */
const SOURCES = '/veri/kaynaklar';

/** Where a missing cell is supplied. The analysis of a trial balance is started in the detail itself. */
const EYLEMLER: Partial<Record<VeriSagligiSutunu, { etiket: string; rota: string }>> = {
  mizan: { etiket: 'Mizan yükle', rota: '/veri/belge-yukle' },
  defter: { etiket: 'Defter kaydı yükle', rota: '/analiz/defter-ozeti' },
  yevmiye: { etiket: 'Programdan aktar', rota: SOURCES },
  beyanname: { etiket: 'Beyanname yükle', rota: '/veri/belge-yukle' },
};

/**
 * Used for the analysis of a company that keeps a single-entry book, where there is no trial
 * balance to start from.
 */
const HESAP_OZETI = { etiket: 'Hesap özetini aç', rota: '/analiz/defter-ozeti' };

/**
 * Keeps ids rather than the line itself, so the detail is read from the newest data after a
 * refetch.
 */
interface Selection {
  periodId: string;
  sutun: VeriSagligiSutunu;
}

function HucreAyrintisi({ satir, sutun }: { satir: MatrisSatiri; sutun: VeriSagligiSutunu }) {
  const { setCompanyId, setPeriodId } = useAppContext();
  const goTo = useGoTo();
  const { companyId, periodId } = satir;
  const { durum, aciklama, kunye } = satir.hucreler[sutun];
  const { ton, ad } = HUCRE_GORUNUMU[durum];
  // Missing and outdated cells get buttons; 'var' and 'gerekmez' show just their explanation.
  const wanting = durum === 'yok' || durum === 'bayat';
  const bookAnalysis = sutun === 'analiz' && defterEsasli(satir);
  // A missing 'analiz' cell goes one of two ways. For a book-based company it gets HESAP_OZETI.
  // Otherwise EYLEMLER has no entry for it, eylem stays undefined, and YeniMizanRozeti offers the
  // analysis in the detail.
  const eylem = wanting ? (bookAnalysis ? HESAP_OZETI : EYLEMLER[sutun]) : undefined;

  async function go(path: string) {
    // The company has to be switched first and can refuse. A false result ends here, with period
    // and screen left as they were.
    if (!(await setCompanyId(companyId))) return;
    // The period belongs to the company just set, so it is set after that switch succeeds and
    // before the new screen opens.
    setPeriodId(periodId);
    await goTo({ path });
  }

  return (
    <section
      aria-label="Seçili hücrenin ayrıntısı"
      className="sticky bottom-0 z-10 grid gap-2 rounded-md border bg-surface p-3 shadow-md"
    >
      <div className="flex flex-wrap items-center gap-2">
        <h2 className="font-medium">
          {[satir.name, satir.etiket, VERI_SAGLIGI_SUTUN_ADLARI[sutun]].join(' · ')}
        </h2>
        <StatusBadge tone={ton} label={ad} />
        {kunye && <span className="text-muted text-xs">{kunye}</span>}
      </div>
      <div className="flex flex-wrap items-center gap-2 text-sm">
        <p className="grow">{aciklama}</p>
        {sutun === 'analiz' && wanting && !bookAnalysis && (
          <YeniMizanRozeti companyId={companyId} periodId={periodId} analizYoksaBaslat />
        )}
        {eylem && (
          <Button size="sm" onClick={() => void go(eylem.rota)}>
            {eylem.etiket}
          </Button>
        )}
        {satir.kaynakVar && wanting && !bookAnalysis && eylem?.rota !== SOURCES && (
          <Button size="sm" variant="outline" onClick={() => void go(SOURCES)}>
            Şimdi aktar
          </Button>
        )}
      </div>
    </section>
  );
}

export function SaglikMatrisi({ matrix }: { matrix: UseQueryResult<{ sirketler: SirketSagligi[] }> }) {
  const [selection, setSelection] = useState<Selection>();
  // Stays undefined until data has arrived, which is different from an empty list of periods.
  const lines = matrix.data && matrisSatirlari(matrix.data.sirketler);
  // Looks the line up by period id alone, as getRowId does, so period ids must be unique across
  // companies. If the chosen period is gone after a refetch, nothing is found and the detail
  // closes.
  const selected = lines?.find(({ periodId }) => periodId === selection?.periodId);

  // Builds the column for one kind of data. The cells close over selection, so the columns are
  // made anew on each render; caching them without selection as a dependency would leave
  // aria-pressed on the old cell.
  const cellColumn = (sutun: VeriSagligiSutunu): DataColumn<MatrisSatiri> => ({
    id: sutun,
    header: VERI_SAGLIGI_SUTUN_ADLARI[sutun],
    // Gives the table the word that is shown, such as 'Eski', and not the internal state 'bayat'.
    accessorFn: ({ hucreler }) => HUCRE_GORUNUMU[hucreler[sutun].durum].ad,
    cell({ name, etiket, periodId, hucreler }) {
      const { ton, simge, ad } = HUCRE_GORUNUMU[hucreler[sutun].durum];
      return (
        <button
          type="button"
          title={hucreler[sutun].aciklama}
          aria-label={`${name}, ${etiket}, ${VERI_SAGLIGI_SUTUN_ADLARI[sutun]}: ${ad}`}
          aria-pressed={selection?.periodId === periodId && selection.sutun === sutun}
          onClick={() => setSelection({ periodId, sutun })}
          className={classes(
            'w-20 rounded-sm border px-1.5 py-0.5 text-left text-xs aria-pressed:ring-2 aria-pressed:ring-accent',
            TONE_CLASS[ton],
          )}
        >
          {simge} {ad}
        </button>
      );
    },
  });
  const columns: DataColumn<MatrisSatiri>[] = [
    {
      id: 'sirket',
      header: 'Şirket',
      // The accessor returns the name alone, while the cell also shows the code beside it.
      accessorFn: ({ name }) => name,
      cell: ({ name, code }) => (
        <>
          {name} <span className="text-muted text-xs">{code}</span>
        </>
      ),
    },
    { id: 'donem', header: 'Dönem', accessorFn: ({ etiket }) => etiket },
    ...VERI_SAGLIGI_SUTUNLARI.map(cellColumn),
  ];

  return (
    <div className="grid gap-3 *:min-w-0">
      <DataTable
        caption="Şirket ve dönem bazında veri sağlığı matrisi"
        data={lines}
        columns={columns}
        getRowId={({ periodId }) => periodId}
        {...tabloDurumu(matrix)}
        emptyState={
          <EmptyState
            title="Gösterilecek dönem yok"
            action={<ArrowLink link={{ path: '/veri/sirketler' }}>Şirket ve dönem ekleyin</ArrowLink>}
          />
        }
      />
      {selected && selection && <HucreAyrintisi satir={selected} sutun={selection.sutun} />}
    </div>
  );
}
