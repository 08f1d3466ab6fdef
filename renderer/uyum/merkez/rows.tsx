/*
 * Draws obligation rows as a table: applicability, record status, last record date, and a link to
 * the screen with a task button where one is due. The task states of all rows are looked up by one
 * hook call and come back as a map keyed by kod, from which each cell picks its own. The same kod
 * serves as the table's row id, so it must be unique within the rows passed in.
 */
import { ArrowRightIcon, BanIcon } from 'lucide-react';
import { openScreen } from '#kit/page/open-screen.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { MerkezView } from '#shared/contracts/takvim/merkez.ts';
import {
  MERKEZ_DURUM_ADLARI,
  MERKEZ_PATH,
  MERKEZ_SORUMLU_ADLARI,
  MERKEZ_UYGUNLUK_ADLARI,
} from '#shared/takvim/merkez/vocabulary.ts';
import { useExportScope } from '../../analiz/frame/export-scope.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useGorevDurumu } from '../../nakit/gorev/gorev-durumu.ts';
import { GoreveDonusturDugmesi } from '../../nakit/gorev/goreve-donustur-dugmesi.tsx';

type Row = MerkezView['satirlar'][number];

/**
 * The values uygulanmaz and profil_uygulanmaz, which the general tab also counts, have no tone of
 * their own here.
 */
const APPLICABILITY_TONES = { uygulanir: 'info', bilgi_eksik: 'warning' } as const;
/**
 * Indexed directly by durum, so a status added to the contract needs a tone here as well.
 */
const STATUS_TONES = {
  kayit_var: 'success',
  kayit_yok: 'warning',
  kayit_tutulmaz: 'neutral',
  ekran_yok: 'danger',
  gerekmiyor: 'neutral',
  modul_kapali: 'neutral',
} as const;

/**
 * The order of the tests matters: a row without ekran has nothing to open and says so, whatever
 * its access flag. A screen whose module is closed to the user is still named, but as plain text,
 * so the reader learns where the duty belongs without getting a dead button.
 */
function EkranBaglantisi({ ekran, ekranAdi, ekranErisilebilir }: Row) {
  if (!ekran)
    return (
      <span className="inline-flex items-center gap-1 text-muted">
        <BanIcon aria-hidden className="size-3.5" /> Yok
      </span>
    );
  if (!ekranErisilebilir)
    return (
      <span className="text-muted" title="İlgili modül sizin için kapalı.">
        {ekranAdi} (modül kapalı)
      </span>
    );
  return (
    <Button
      variant="ghost"
      size="sm"
      className="h-auto whitespace-normal px-1 text-left"
      onClick={() => openScreen(ekran)}
    >
      <ArrowRightIcon /> {ekranAdi}
    </Button>
  );
}

/** Read-only, it offers no tasks. */
export function MerkezSatirlari({
  caption,
  rows,
  readOnly,
}: {
  caption: string;
  rows: readonly Row[];
  readOnly: boolean;
}) {
  const { companyId } = useAppContext();
  // A hook can't be skipped on some renders, so a read-only table asks with an empty list of keys
  // instead.
  const tasks = useGorevDurumu('yukumluluk', companyId, readOnly ? [] : rows.map(({ kod }) => kod));
  const column = columnsOf<Row>();
  // Duties recur: a task that was done for last month's return says nothing of the one that is missing now.
  const taskOf = ({ kod, dikkat }: Row) => {
    const found = tasks.get(kod);
    // With dikkat set and a task that is 'tamamlandi', the button gets undefined, just as if no
    // task existed. A task in another status, or a finished one on a row without dikkat, is passed
    // on.
    return dikkat && found?.status === 'tamamlandi' ? undefined : found;
  };
  const task = (row: Row) => {
    const { kod, baslik, sorumlu, dikkat, durum } = row;
    // The raw map is asked here and not taskOf: a row that no longer needs attention keeps its
    // button as long as a task exists for it. A row with 'ekran_yok' gets one even without dikkat.
    if (readOnly || !(dikkat || durum === 'ekran_yok' || tasks.has(kod))) return null;
    return (
      <GoreveDonusturDugmesi
        kaynak="yukumluluk"
        companyId={companyId}
        kaynakBaglantisi={MERKEZ_PATH}
        durum={taskOf(row)}
        adim={{ anahtar: kod, baslik, sorumluRol: MERKEZ_SORUMLU_ADLARI[sorumlu] }}
      />
    );
  };
  return (
    <DataTable
      {...useExportScope()}
      caption={caption}
      data={rows}
      getRowId={({ kod }) => kod}
      columns={[
        {
          ...column.text('İş', (row) => row.baslik, { wrap: true, plainText: false }),
          // Changes just the drawn cell; the accessor above still yields the bare title.
          cell: ({ baslik, sorumlu, kosullu }) => (
            <div className="py-1">
              {baslik}
              <p className="text-muted text-xs">
                {MERKEZ_SORUMLU_ADLARI[sorumlu]}
                {kosullu && ' · gerektiğinde'}
              </p>
            </div>
          ),
        },
        column.status(MERKEZ_UYGUNLUK_ADLARI, (row) => row.uygunluk, 'Uygunluk', APPLICABILITY_TONES),
        {
          ...column.status(MERKEZ_DURUM_ADLARI, (row) => row.durum),
          cell: ({ durum, aciklama }) => (
            <StatusBadge
              tone={STATUS_TONES[durum]}
              label={MERKEZ_DURUM_ADLARI[durum]}
              description={aciklama}
            />
          ),
        },
        column.date('Son kayıt', (row) => row.sonTarih, { givesWay: true }),
        {
          ...column.text('Ekran', (row) => row.ekranAdi, { wrap: true, plainText: false, givesWay: false }),
          cell: (row) => (
            <div className="grid justify-items-start gap-1 py-1">
              <EkranBaglantisi {...row} />
              {task(row)}
            </div>
          ),
        },
      ]}
    />
  );
}
