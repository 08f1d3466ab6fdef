/*
 * Shows the outcome of a folder import by category and by firm, and gathers the choice for a
 * retry. The category cards set a filter that narrows the list alone; the retry choice is worked
 * out from the unfiltered rows. Ticks and reasons live in local state under the key that
 * yilAnahtari builds, and go to onRetry together when the button is pressed. The rules for
 * counting, filtering, grouping and what may be retried come from results.ts, so this component
 * just lays them out.
 */
import { useState } from 'react';
import { classes } from '#kit/classes.ts';
import { CellInput, CheckField, TextField } from '#kit/fields/controlled-fields.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { LongList } from '#kit/table/long-list.tsx';
import { counted } from '#shared/belge/verdict.ts';
import { formatInteger } from '#shared/text/display.ts';
import { ISLEM_SURUYOR } from '../../use-kaynak-job.ts';
import {
  CARD_YEAR,
  KATEGORILER,
  type Kategori,
  type KlasorSonucu,
  sonucOzeti,
  sonucSuz,
  type YenidenDeneme,
  type YilSonucu,
  yenidenDenenebilirMi,
  yilAnahtari,
  yillariGrupla,
} from './results.ts';

/**
 * Each tuple is read by position in CategoryCard: title, what is going on, what to watch, what
 * comes next. The Record type makes a new category fail to compile until it has its texts.
 */
const TEXTS: Readonly<Record<Kategori, readonly [title: string, now: string, watch: string, next: string]>> =
  {
    dolu: [
      'Dolu',
      'Mizan ve analiz ya da gelir–gider özeti hazır.',
      'Mizanlar taslaktır.',
      'Sonuçlar Analiz ekranlarında.',
    ],
    bos: [
      'Boş (yevmiye yok)',
      'Dosyada muhasebe fişi yok.',
      'Yıl henüz işlenmemiş olabilir.',
      'Fişler girilince yeniden ekleyin.',
    ],
    uyarili: [
      'Uyarılı',
      'Mizan alındı, analiz bekliyor.',
      'Mizanın uyarılarını okuyun.',
      'Gerekçe yazıp yeniden deneyin.',
    ],
    hatali: [
      'Hatalı / yarım',
      'Veri alınamadı.',
      'Nedeni listede yazıyor.',
      'Nedeni giderip yeniden deneyin.',
    ],
    atlanmis: [
      'Atlanmış',
      'Zaten ekliydi ya da durdurdunuz.',
      'Verileri değişmedi.',
      'Durdurulanları yeniden deneyin.',
    ],
  };

/**
 * Keyed by the state of a year, not by the category of a card; the two sets of names differ, as
 * with "hata" and "hatali".
 */
const TONES: Readonly<Record<YilSonucu['durum'], string>> = {
  hazir: 'text-success',
  bos: 'text-muted',
  uyarili: 'text-warning',
  hata: 'text-danger',
  atlandi: 'text-muted',
};

/**
 * A toggle button that holds no pressed state of its own. With a count of 0 it is dimmed and shows
 * one sentence in place of the three hints, but can still be pressed.
 */
function CategoryCard({
  category,
  count,
  pressed,
  onClick,
}: {
  category: Kategori;
  count: number;
  pressed: boolean;
  onClick(): void;
}) {
  const [title, now, watch, next] = TEXTS[category];
  return (
    <button
      type="button"
      data-sonuc-kategori={category}
      data-adet={count}
      aria-pressed={pressed}
      onClick={onClick}
      className={classes(
        'grid content-start gap-1 rounded-md border p-2 text-left text-xs hover:bg-hover',
        pressed && 'border-accent bg-accent-soft',
        !count && 'opacity-60',
      )}
    >
      <span className="flex justify-between gap-2 font-semibold text-sm">
        {title} <span className="tabular-nums">{count}</span>
      </span>
      {count ? (
        <>
          <span>
            <b>Ne oluyor:</b> {now}
          </span>
          <span>
            <b>Nelere dikkat etmeli:</b> {watch}
          </span>
          <span>
            <b>Sizi ne bekliyor:</b> {next}
          </span>
        </>
      ) : (
        'Bu kategoride firma-yıl yok.'
      )}
    </button>
  );
}

/**
 * The retry itself runs in the parent; busy blocks the button here while a job is going on.
 */
interface Props {
  sonuc: KlasorSonucu;
  busy: boolean;
  onRetry(request: YenidenDeneme): void;
}

/** What became of each firm-year, with the way to try the unfinished ones again. */
export function KlasorSonuclari({ sonuc: { satirlar, yilsizKart }, busy, onRetry }: Props) {
  // "tumu" means no filter. Pressing the active card again returns to it.
  const [filter, setFilter] = useState<Kategori | 'tumu'>('tumu');
  // Holds the keys that were unticked, not the ticked ones. Years that can be retried therefore
  // start out chosen, and so do those that a later result adds.
  const [leftOut, setLeftOut] = useState<readonly string[]>([]);
  // One reason for the whole choice. It is passed on beside the reasons of single years, and which
  // of the two counts is not settled here.
  const [ortakGerekce, setOrtakGerekce] = useState('');
  // Typed reasons by year key, for example "A|2025". A reason stays here when its year is
  // unticked, so ticking it again brings the text back with it.
  const [yilGerekceleri, setYilGerekceleri] = useState<Record<string, string>>({});
  const summary = sonucOzeti(satirlar);
  // Taken from the unfiltered rows, so years hidden by the filter stay in the choice. A company
  // card entry never gets in, since yenidenDenenebilirMi turns CARD_YEAR down.
  const retryable = satirlar.flatMap(({ key, yillar }) =>
    yillar.filter(yenidenDenenebilirMi).map(({ yil }) => yilAnahtari(key, yil)),
  );
  // Starting from retryable rather than from leftOut means that an unticked key whose year can no
  // longer be retried has no effect.
  const anahtarlar = new Set(retryable.filter((key) => !leftOut.includes(key)));
  // Doubles as the reason shown on the disabled button; null leaves it enabled.
  const nothingChosen = anahtarlar.size ? null : 'Yeniden denenecek en az bir firma-yıl seçin.';

  // Gives one year of a firm as a plain label or as a checkbox. The row key is part of the year
  // key because two firms can have the same year.
  function yearLine(rowKey: string, year: YilSonucu) {
    const key = yilAnahtari(rowKey, year.yil);
    const label = year.yil === CARD_YEAR ? 'Şirket kartı' : String(year.yil);
    // Finished years, years that were already there and card entries end here, with nothing to
    // tick.
    if (!yenidenDenenebilirMi(year))
      return (
        <span key={key} className="font-medium">
          {label}
        </span>
      );
    // Ticking takes the key out of leftOut and unticking adds it. A field for a reason appears
    // just for "uyarili", the state in which the trial balance is there and its warnings wait to
    // be accepted.
    return (
      <div key={key} className="flex items-center gap-2">
        <CheckField
          label={label}
          checked={anahtarlar.has(key)}
          onChange={(on) => setLeftOut(on ? leftOut.filter((other) => other !== key) : [...leftOut, key])}
        />
        {year.durum === 'uyarili' && (
          <CellInput
            label={`${label} için gerekçe`}
            placeholder="Bu yıla özel gerekçe"
            maxLength={500}
            value={yilGerekceleri[key] ?? ''}
            onChange={(text) => setYilGerekceleri({ ...yilGerekceleri, [key]: text })}
          />
        )}
      </div>
    );
  }

  // Years with the same message share one line in the list, so the colour and the text are read
  // from the first year of the group. The retry bar appears once something can be retried, and its
  // shared reason field needs at least one "uyarili" year. While a filter is on, the bar also
  // tells how many years are chosen over all categories, because some of them may be out of sight.
  return (
    <div className="grid grid-cols-1 gap-3 text-sm">
      <div className="grid grid-cols-5 gap-2">
        {KATEGORILER.map((category) => (
          <CategoryCard
            key={category}
            category={category}
            count={summary[category]}
            pressed={filter === category}
            onClick={() => setFilter(filter === category ? 'tumu' : category)}
          />
        ))}
      </div>
      <p className="text-muted">
        {[
          `${summary.firma} firma işlendi.`,
          ...counted(yilsizKart, 'şirket kartı veri alınmadan açıldı.'),
          ...counted(summary.kartHatasi, 'şirket kartı açılamadı.'),
          ...counted(summary.durdurulan, 'firma-yıl durdurulduğu için işlenmedi.'),
          'Listeyi süzmek için bir kategoriye basın.',
        ].join(' ')}
      </p>
      <LongList
        label="Aktarım sonuçları"
        items={sonucSuz(satirlar, filter)}
        keyOf={({ key }) => key}
        rowHeight={80}
      >
        {({ key, unvan, kartMesaji, yillar }) => (
          <div className="grid gap-1 border-b px-3 py-2">
            <p>
              <span className="font-semibold">{unvan}</span> <span className="text-muted">{kartMesaji}</span>
            </p>
            {yillariGrupla(yillar).map((group) => (
              <div key={group[0]?.yil} className="flex flex-wrap items-center gap-x-3 gap-y-1">
                {group.map((year) => yearLine(key, year))}
                <span className={classes('min-w-64 flex-1', group[0] && TONES[group[0].durum])}>
                  {group[0]?.mesaj}
                </span>
              </div>
            ))}
          </div>
        )}
      </LongList>
      {retryable.length > 0 && (
        <div className="flex items-end justify-end gap-3">
          {filter !== 'tumu' && (
            <p role="status" className="mr-auto">
              {`Bütün kategorilerde ${formatInteger(anahtarlar.size)} firma-yıl seçili.`}
            </p>
          )}
          {summary.uyarili > 0 && (
            <TextField
              label="Veri uyarılarını kabul etme gerekçesi (seçilenlerin tümü için)"
              className="flex-1"
              maxLength={500}
              value={ortakGerekce}
              onChange={setOrtakGerekce}
            />
          )}
          <ActionButton
            variant="outline"
            disabledReason={busy ? ISLEM_SURUYOR : nothingChosen}
            onClick={() => onRetry({ anahtarlar, ortakGerekce, yilGerekceleri })}
          >
            Seçilenleri yeniden dene
          </ActionButton>
        </div>
      )}
    </div>
  );
}
