/*
 * Lets the user filter the scanned firms, choose firms and years singly or in bulk, and give the
 * confirmations an import needs. The filter is local state, while the selection and the options
 * belong to the parent and are replaced whole through onSecim and onSecenekler. Three sets of rows
 * run through the code: all rows, the visible ones that pass the filter, and the offered ones,
 * which leave out archived firms. Bulk selecting works on the offered rows and bulk clearing on
 * the visible ones. The totals and confirmations at the end count all rows, so a chosen firm
 * hidden by the filter still counts.
 */
import { useState } from 'react';
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Checkbox } from '#kit/primitives/choice.tsx';
import { LongList } from '#kit/table/long-list.tsx';
import type { KunyeListesi } from '#shared/contracts/kaynak/klasor.ts';
import { MUKELLEF_TURU_ETIKETLERI } from '#shared/kaynak/kunye/satir.ts';
import { DefterTuruAlani } from '../../defter-turu-alani.tsx';
import { KlasorFirmaSatiri, type OnCorrected } from './firma-satiri.tsx';
import type { BirlesikSatir } from './merge.ts';
import {
  BOS_SUZGEC,
  eksikYilNotu,
  gorunenleriSec,
  KLASOR_UYARI_ESIGI,
  type Secenekler,
  type Secim,
  seciliSatirlar,
  secimSayilari,
  suzgecUygula,
  topluYil,
  topluYilSec,
  yeniDefterSorulurMu,
  yilSecenekleri,
  yilsizSecililer,
  yilToplami,
} from './selection.ts';

interface Props {
  scanId: string;
  /**
   * Each key must be unique: it identifies the row in the long list and is the index of the firm's
   * own book type in defterTurleri.
   */
  rows: readonly BirlesikSatir[];
  /**
   * When null, the section on unmatched backups is left out.
   */
  yedekOzeti: KunyeListesi['yedekOzeti'];
  onCorrected: OnCorrected;
  secim: Secim;
  onSecim(secim: Secim): void;
  secenekler: Secenekler;
  onSecenekler(secenekler: Secenekler): void;
  /**
   * Shown as a warning, and only while at least one chosen firm would need a new company card.
   */
  createReason: string | null;
}

/**
 * The first item of each entry is the field of the filter state it sets, and the keys of the label
 * map become the option values. The const assertion keeps those names literal, so filter[name] can
 * be type-checked.
 */
const FILTERS = [
  ['mukellef', 'Mükellef türü', MUKELLEF_TURU_ETIKETLERI],
  ['kayit', 'Kayıt', { mevcut: 'Zevra’da kayıtlı', yeni: 'Yeni' }],
  ['aktif', 'Durum', { aktif: 'Aktif', pasif: 'Pasif', bilinmiyor: 'Bilinmiyor' }],
] as const;

/** The firms of a scanned folder, to be chosen with their years. */
export function KlasorListesi(props: Props) {
  const { scanId, rows, yedekOzeti, onCorrected, secim, onSecim, secenekler, onSecenekler } = props;
  const [filter, setFilter] = useState(BOS_SUZGEC);
  // Worked out on each render from the rows and the filter, so a corrected row moves in or out of
  // the list at once.
  const visible = suzgecUygula(rows, filter);
  // Choosing many at once brings no former client back from the archive.
  const offered = visible.filter(({ kayit }) => kayit.tur === 'yeni' || !kayit.arsivde);
  // Taken from all rows, not the visible ones; otherwise filtering by one year could remove the
  // other years from the choice.
  const years = yilSecenekleri(rows);
  const missingYear = eksikYilNotu(years, new Date().getFullYear());
  // Each label maps to a function that returns the next selection when clicked. Selecting passes
  // on the year filter, so with 2023 filtered it receives [2023]. Clearing uses the visible rows,
  // because an archived firm ticked in its own row must be clearable too. The two year actions
  // receive all rows, so the filter does not limit them.
  const bulk = {
    'Görünenleri seç': () => gorunenleriSec(offered, secim, true, filter.yillar),
    'Görünenlerin seçimini kaldır': () => gorunenleriSec(visible, secim, false),
    'Seçililerde tüm yıllar': () => topluYil(rows, secim, 'tum'),
    'Seçililerde en yeni yıl': () => topluYil(rows, secim, 'en-yeni'),
  };
  return (
    <div data-klasor-listesi className="grid grid-cols-1 gap-3">
      <div className="grid grid-cols-5 gap-3">
        <TextField
          label="Firma ara"
          placeholder="Unvan, vergi no"
          value={filter.arama}
          onChange={(arama) => setFilter({ ...filter, arama })}
        />
        {FILTERS.map(([name, label, labels]) => (
          <SelectField
            key={name}
            label={label}
            emptyLabel="Tümü"
            options={Object.entries(labels).map(([value, text]) => ({ value, label: text }))}
            value={filter[name]}
            onChange={(value) => setFilter({ ...filter, [name]: value })}
          />
        ))}
        <SelectField
          label="Yıl"
          emptyLabel="Tümü"
          options={years.map(({ yil, firma }) => ({ value: String(yil), label: `${yil} (${firma} firma)` }))}
          value={filter.yillar.join()}
          onChange={(yil) => setFilter({ ...filter, yillar: yil ? [Number(yil)] : [] })}
        />
      </div>
      <div className="flex flex-wrap gap-2">
        {Object.entries(bulk).map(([label, next]) => (
          <Button key={label} variant="outline" size="sm" onClick={() => onSecim(next())}>
            {label}
          </Button>
        ))}
      </div>
      <div className="flex flex-wrap gap-x-4 gap-y-1">
        {years.map(({ yil }) => (
          <YilBasligiKutusu
            key={yil}
            yil={yil}
            {...yilToplami(offered, secim, yil)}
            onChange={(on) => onSecim(topluYilSec(on ? offered : visible, secim, yil, on))}
          />
        ))}
      </div>
      {visible.length > offered.length && (
        <p className="text-muted text-xs">
          Arşivdeki {visible.length - offered.length} firma toplu seçime girmez; gerekirse kendi satırından
          seçin.
        </p>
      )}
      {visible.length ? (
        <LongList label="Klasördeki firmalar" items={visible} keyOf={({ key }) => key} rowHeight={80}>
          {(row) => (
            <KlasorFirmaSatiri
              {...{ scanId, row, secim, onSecim, onCorrected }}
              bound={filter.yillar}
              ortakDefterTuru={secenekler.ortakDefterTuru}
              defterTuru={secenekler.defterTurleri[row.key]}
              onDefterTuru={(defterTuru) =>
                onSecenekler({
                  ...secenekler,
                  defterTurleri: { ...secenekler.defterTurleri, [row.key]: defterTuru },
                })
              }
            />
          )}
        </LongList>
      ) : (
        <p className="text-muted">Süzgece uyan firma yok.</p>
      )}
      <Onaylar {...props} />
      {missingYear && <Notice collapsible>{missingYear}</Notice>}
      {yedekOzeti && (
        <Ayrinti baslik="Eşleşmeyen yedekler">
          <p>
            Yedek klasöründe {yedekOzeti.toplam} yedek var: {yedekOzeti.eslesen} tanesi {yedekOzeti.firmaYil}{' '}
            firma-yılla eşleşti, {yedekOzeti.eslesmeyen} tanesi eşleşmedi.
          </p>
          {yedekOzeti.nedenler.map(({ neden, sayi }) => (
            <p key={neden} className="text-muted">
              {neden}: {sayi}
            </p>
          ))}
        </Ayrinti>
      )}
    </div>
  );
}

/**
 * Draws one year's bulk box with its count. The caller counts over the offered rows, so archived
 * firms are in neither number; ticking likewise goes to the offered rows, and unticking to all
 * visible ones.
 */
function YilBasligiKutusu({
  yil,
  uygun,
  secili,
  onChange,
}: {
  yil: number;
  /**
   * How many offered firms could have this year chosen; at zero the box is disabled.
   */
  uygun: number;
  secili: number;
  onChange(on: boolean): void;
}) {
  // The box has three states: 0 of 5 is unticked, 5 of 5 is ticked, and 2 of 5 is indeterminate.
  // The test for more than zero comes first because 0 of 0 would otherwise count as equal and show
  // a tick on a disabled box.
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is a button
    <label data-yil-toplu={yil} className="flex items-center gap-1.5 text-sm">
      <Checkbox
        aria-label={`${yil} yılını görünen tüm uygun firmalarda seç`}
        disabled={!uygun}
        checked={secili > 0 && (secili === uygun || 'indeterminate')}
        onCheckedChange={(on) => onChange(on === true)}
      />
      {`${yil} tümü (${secili}/${uygun})`}
    </label>
  );
}

/**
 * Sums up the selection and shows only the questions it raises. It records the answers in
 * secenekler and blocks nothing itself.
 */
function Onaylar({ rows, secim, secenekler, onSecenekler, createReason }: Props) {
  // With 5 firms chosen and 2 of them new, 5 > 2 means some are registered already, so the update
  // box is offered. With 5 of 5 new it is hidden, unless updating was ticked earlier; then it
  // stays so that it can be unticked.
  const { firma, firmaYil, yeni } = secimSayilari(rows, secim);
  const yearless = yilsizSecililer(rows, secim).length;
  // The shared book type field appears from two such firms on. A single one is asked in its own
  // row, where the choice also overrides the shared one for that firm.
  const bookless = seciliSatirlar(rows, secim).filter(yeniDefterSorulurMu).length;
  // Ties a check box to one yes-or-no option by name. The change copies the other options, since
  // onSecenekler replaces them all and an answer left out would be lost.
  const bound = (name: 'guncelle' | 'yilsizOnay' | 'buyukOnay' | 'yetkili') => ({
    checked: secenekler[name],
    onChange: (on: boolean) => onSecenekler({ ...secenekler, [name]: on }),
  });
  return (
    <div className="grid gap-2">
      <p role="status" className="font-medium">
        {firma} firma, {firmaYil} firma-yıl seçildi{yeni > 0 && `; ${yeni} yeni şirket kartı açılacak`}.
      </p>
      {yeni > 0 && createReason && <Notice tone="warning">{createReason}</Notice>}
      {bookless > 1 && (
        <DefterTuruAlani
          label={`Defter türü kaynakta yazmayan ${bookless} yeni firmanın defteri`}
          hint="Farklı olanı firmanın kendi satırında seçin."
          value={secenekler.ortakDefterTuru}
          onChange={(ortakDefterTuru) => onSecenekler({ ...secenekler, ortakDefterTuru })}
        />
      )}
      {firma > yeni || secenekler.guncelle ? (
        <CheckField
          label="Kayıtlı şirketlerin unvan, adres ve iletişim bilgilerini kaynaktakiyle güncelle"
          {...bound('guncelle')}
        />
      ) : null}
      {secenekler.guncelle && (
        <TextField
          label="Güncelleme gerekçesi"
          maxLength={500}
          value={secenekler.gerekce}
          onChange={(gerekce) => onSecenekler({ ...secenekler, gerekce })}
        />
      )}
      {yearless > 0 && (
        <CheckField
          label={`Yıl seçilmeyen ${yearless} firma için yalnız şirket kartı açılır, veri alınmaz`}
          {...bound('yilsizOnay')}
        />
      )}
      {firmaYil >= KLASOR_UYARI_ESIGI && (
        <CheckField
          label="Aktarımın uzun süreceğini ve her firma-yılın kopyasının diskte yer kaplayacağını biliyorum"
          {...bound('buyukOnay')}
        />
      )}
      <CheckField label="Bu bilgileri aktarmaya yetkiliyim" {...bound('yetkili')} />
    </div>
  );
}
