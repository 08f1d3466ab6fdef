/*
 * Prepares a VAT refund file for one company, kind and period from stored invoices, ledgers and
 * tax parameters. paketHazirla reads the ledger and the invoices, for exports lets the books
 * settle the month of each, and hands everything to the shared builder. On the way it notes which
 * invoices, and which missing ledger, the result rests on. judgeRefundFiles registers the judges
 * that later read those notes, so both must agree on the note's name and on the form of its id.
 */
import { setImmediate } from 'node:timers/promises';
import type { IadeAnalizOzeti } from '#shared/beyanname/kdv-iade/lists.ts';
import { hazirlaIadeDosyasi, type IadeDosyasi } from '#shared/beyanname/kdv-iade/package.ts';
import { type DonemAraligi, iadeDonemAraligi } from '#shared/beyanname/kdv-iade/pool.ts';
import { NO_DEDUCTIONS, type ReducedRates } from '#shared/beyanname/kdv-iade/sales.ts';
import type { IadeDosyasiIstegi } from '#shared/contracts/beyanname/kdv-iade-dosya.ts';
import { withPauses } from '#shared/data/steps.ts';
import { monthOf, monthRange } from '#shared/dates/months.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { lastDayOfMonth } from '#shared/sirket/periods/period-label.ts';
import { inLira } from '#shared/vergi/hesap/inputs.ts';
import { ParametreOkuyucu, type VergiParametreSeti } from '#shared/vergi/hesap/reader.ts';
import { hesaplaKdvIade } from '#shared/vergi/kdv/iade.ts';
import type { KdvIadeInput } from '#shared/vergi/kdv/inputs.ts';
import { KDV_ORAN_KODLARI } from '#shared/vergi/parameter-codes.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { noteBooks } from '../../db/noted-books.ts';
import { ledgersOf } from '../../db/stores/belge/current-ledger.ts';
import { invoicesTouchedSince } from '../../db/stores/beyanname/reconciliation-files.ts';
import { judgeNoted } from '../../rapor/definitions/settled-records.ts';
import { vergiParametreSeti } from '../../vergi/girdiler/parameters.ts';
import { withExportDays } from './exports.ts';
import { faturalariTopla, listedExportsBefore, xmlFaturasi } from './invoices.ts';
import { muavin191 } from './ledger.ts';

/**
 * The order here is the order in the summary; analizOf looks the items up one after the other.
 */
const INCURRED_VAT_ITEMS = ['dogrudanYuklenilen', 'genelGiderPayi', 'atikPayi', 'yuklenilenKdv'];

/** All that held in the period: a rate may change within it. */
function indirimliOranlar(parameters: VergiParametreSeti, { baslangic, bitis }: DonemAraligi): ReducedRates {
  // Rates are read on the first day and on the last day of each month. For the year 2023 a reduced
  // rate that changed on 10 July is 8 at the end of June and 10 at the end of July, so both are
  // found.
  const days = [baslangic, ...monthRange(monthOf(baslangic), monthOf(bitis)).map(lastDayOfMonth)];
  const rates = days.flatMap((day) => {
    const reader = new ParametreOkuyucu(parameters, day);
    return [
      reader.sayi(KDV_ORAN_KODLARI.indirimli10, 'KDV oranı ((II) sayılı liste)')?.value,
      reader.sayi(KDV_ORAN_KODLARI.indirimli1, 'KDV oranı ((I) sayılı liste)')?.value,
    ];
  });
  // One unknown rate makes the answer null: a shorter list would look complete, and sales at the
  // rate that it lacks would be passed over unnoticed.
  const known = rates.filter((rate) => rate !== undefined);
  return known.length === rates.length ? known : null;
}

function analizOf(input: KdvIadeInput, parameters: VergiParametreSeti): IadeAnalizOzeti {
  const { kalemler, dogrulanmali } = hesaplaKdvIade(inLira(input), parameters);
  // An item that the calculation didn't yield is skipped, so the summary may have fewer items than
  // the list above.
  const items = INCURRED_VAT_ITEMS.flatMap((wanted) => kalemler.filter(({ key }) => key === wanted));
  return {
    ...input,
    dogrulanmali,
    kalemler: items.map(({ key, label, figure }) => ({ key, label, figure: toFigureDto(figure) })),
  };
}

/**
 * This name and the next are written by paketHazirla and looked up by judgeRefundFiles. Notes kept
 * under a changed name would no longer find their judge.
 */
const REFUND_INVOICES = 'iade-faturalari';

const MISSING_LEDGER = 'iade-eksik-defteri';

/**
 * A saved refund file hears of invoices of its months that were loaded, cancelled or archived since, and of a ledger that it
 * lacked.
 */
export function judgeRefundFiles(): void {
  judgeNoted(REFUND_INVOICES, ({ db }, id, since) => {
    // The id is company, first day and last day, joined by slashes in paketHazirla; the order must
    // be the same in both places.
    const [companyId = '', baslangic = '', bitis = ''] = id.split('/');
    return invoicesTouchedSince(db, companyId, { baslangic, bitis }, since)
      ? 'İade döneminin fatura listeleri sonradan değişti; listelerdeki tutarlar değişmiş olabilir. Dosyayı yeniden hazırlayın.'
      : null;
  });
  judgeNoted(MISSING_LEDGER, ({ db }, id, since) => {
    const [companyId = '', from = '', until = ''] = id.split('/');
    // Compared by the time of loading, not by the days of the ledger. No account is asked for, so
    // a ledger of the period counts whether or not it moves 191.
    return ledgersOf(db, { companyId, accounts: [], from, until }).some(
      ({ batch }) => batch.createdAt > since,
    )
      ? 'İade döneminin muavini dosyadan sonra yüklendi; listelerdeki tutarlar değişmiş olabilir. Dosyayı yeniden hazırlayın.'
      : null;
  });
}

/** Computed anew from what is stored; nothing of it is kept. */
export async function paketHazirla(
  db: Db,
  { companyId, tur, donem, muavinBatchId, iadeGirdisi }: IadeDosyasiIstegi,
): Promise<IadeDosyasi> {
  // Refused before anything is read or noted: figures of another kind or month would otherwise be
  // set against this period's lists.
  if (iadeGirdisi && (iadeGirdisi.tur !== tur || iadeGirdisi.donem !== donem))
    throw new ZvError(
      'DOGRULAMA',
      'KDV iade analizinin türü ya da dönemi paketin türü ve dönemiyle aynı değil. Analizi ve paketi aynı tür ve dönem için hazırlayın.',
    );
  const days = iadeDonemAraligi(donem);
  const noted = `${companyId}/${days.baslangic}/${days.bitis}`;
  noteBooks(`${REFUND_INVOICES}:${noted}`);
  const parameters = vergiParametreSeti(db, 'kdvIade');
  const muavin = await withPauses(muavin191(db, companyId, muavinBatchId, days), setImmediate);
  // Noted for every reason that muavin191 gives, a ledger that covers a part of the period
  // included, since a later load may fill the gap.
  if (muavin.durum === 'eksik') noteBooks(`${MISSING_LEDGER}:${noted}`);
  // withPauses hands the event loop a turn through setImmediate, so a company with many invoices
  // doesn't hold up the whole process.
  const { faturalar: ofDays, iptaller } = await withPauses(
    faturalariTopla(db, companyId, days),
    setImmediate,
  );
  // Only exports may move to another month by their booking; the other kinds keep the invoices of
  // the period. The earlier exports are awaited first, as they are an argument of the second run.
  const { faturalar, sahipsiz } =
    tur === 'ihracat'
      ? await withPauses(
          withExportDays(
            db,
            { companyId, muavinBatchId, days },
            ofDays,
            await withPauses(listedExportsBefore(db, companyId, days), setImmediate),
            xmlFaturasi,
          ),
          setImmediate,
        )
      : { faturalar: ofDays, sahipsiz: NO_DEDUCTIONS };
  await setImmediate();
  // What comes back is a run of steps, not yet the file; withPauses drives it to its end below.
  // Without an analysis from the user, analizOf isn't called.
  const file = hazirlaIadeDosyasi({
    tur,
    donem,
    faturalar,
    sahipsiz,
    iptaller,
    muavin,
    indirimliOranlar: indirimliOranlar(parameters, days),
    analiz: iadeGirdisi && analizOf(iadeGirdisi, parameters),
  });
  return withPauses(file, setImmediate);
}
