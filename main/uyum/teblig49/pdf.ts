/*
 * Reads a tax return PDF and turns its lines into amounts and warnings for the certification
 * check. `pdfHazirla` does the asynchronous part: it gets the bytes, from the stored upload or
 * from a file that the user picks, and extracts the lines. `pdfOkumaSonucu` then works
 * synchronously on those lines, settles the year, reads the items and compares the return with the
 * chosen company, period and tax. A mismatch among these becomes a warning, not an error, and no
 * check is saved here.
 */
import { basename } from 'node:path';
import type { InputOf } from '#shared/contracts/define.ts';
import type { teblig49PdfOku } from '#shared/contracts/uyum/teblig49.ts';
import { LONGEST_READ_LABEL, type Teblig49Okuma } from '#shared/contracts/uyum/teblig49-records.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import {
  beyannameTuruTahmin,
  donemSonuCikar,
  donemYiliCikar,
  kimlikCikar,
} from '#shared/uyum/teblig49/identity.ts';
import { KALEM_TANIMI } from '#shared/uyum/teblig49/items.ts';
import { beyannameOku } from '#shared/uyum/teblig49/reader.ts';
import { oranlar32Coz } from '#shared/uyum/teblig49/thresholds.ts';
import { bytesOf, describeFile, linesOf } from '../../belge/declarations/read-pdf.ts';
import type { Db } from '../../db/connection.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { getUploadedFile } from '../../db/stores/uploaded-files.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { otherReturnWarning } from '../../sirket/companies/other-company.ts';
import { baglamCoz } from './evaluate.ts';

type Input = InputOf<typeof teblig49PdfOku>;

/**
 * The last choice when neither the PDF nor the input names a year. In 2025 it gives 2024, since an
 * annual return is filed after its year has ended.
 */
export const lastYear = ({ nowDate }: HandlerContext): number => nowDate.getFullYear() - 1;

/** A filed return goes before a draft, then the newest. */
export function latestDeclarationUpload(db: Db, companyId: string, periodId: string) {
  // Newest first; the id decides between two rows of the same moment, so the choice doesn't depend
  // on the order of the query.
  const uploads = listDeclarations(db, { companyId, periodId, kinds: ['kurumlar'] })
    .toSorted((a, b) => b.createdAt.localeCompare(a.createdAt) || b.id.localeCompare(a.id))
    .flatMap(({ fileId, status, createdAt: uploadedAt }) => {
      // Declarations without a stored PDF drop out before the choice is made. A draft with a PDF
      // therefore wins over a filed return that has none.
      const file = fileId ? getUploadedFile(db, fileId) : undefined;
      return file?.mime === 'application/pdf' ? { file, status, uploadedAt } : [];
    });
  // A filed return from March goes before a draft from May. A declaration with any other status is
  // not chosen, even if it is the only one.
  return (
    uploads.find(({ status }) => status === 'verildi') ?? uploads.find(({ status }) => status === 'taslak')
  );
}

function uploadedPdf({ files }: ServiceDeps, { companyId, periodId }: Input, ctx: HandlerContext) {
  if (!companyId || !periodId)
    throw new ZvError('DOGRULAMA', 'Yüklü beyannameyi okumak için şirket ve dönem seçin.');
  // Called for its checks alone: the user may reach the company, and the period belongs to it. The
  // year passed in has no effect, because a period is given.
  baglamCoz(ctx, { companyId, periodId, yil: lastYear(ctx) });
  // The empty object lets a missing upload end in the error below instead of failing on the
  // destructuring.
  const { file } = latestDeclarationUpload(ctx.db, companyId, periodId) ?? {};
  if (!file)
    throw new ZvError(
      'BULUNAMADI',
      'Bu şirket ve dönem için yüklenmiş beyanname PDF’i yok. Veri > Belgeler > Belge yükle ekranından beyannameyi yükleyin veya PDF’i doğrudan seçin.',
    );
  return { bytes: files.read(file), name: file.originalName, uploadedFileId: file.id };
}

async function pickedPdf(deps: ServiceDeps) {
  const path = await deps.pickFile({
    title: 'Kurumlar veya gelir vergisi beyannamesi PDF’ini seçin',
    filters: [{ name: 'PDF dosyası', extensions: ['pdf'] }],
  });
  // A picked file is not among the uploads, hence the null id.
  return path ? { bytes: await bytesOf(path), name: basename(path), uploadedFileId: null } : null;
}

/** None when the user closes the dialog. */
export async function pdfHazirla(deps: ServiceDeps, input: Input, ctx: HandlerContext) {
  // Every source other than `yuklenen` opens the file dialog.
  const file = input.kaynak === 'yuklenen' ? uploadedPdf(deps, input, ctx) : await pickedPdf(deps);
  return (
    file && {
      ...describeFile(file.name, file.bytes),
      ...(await linesOf(file.bytes, deps)),
      uploadedFileId: file.uploadedFileId,
    }
  );
}

/**
 * Keyed by the tax that the file looks like, not by the one chosen: a guess of `GV` while `KV` is
 * selected takes the first text.
 */
const WRONG_TAX = {
  GV: 'Dosya bir gelir vergisi beyannamesine benziyor ama vergi türü "Kurumlar" seçili. Vergi türünü "Gelir" yapıp PDF’i yeniden okutun.',
  KV: 'Dosya bir kurumlar vergisi beyannamesine benziyor ama vergi türü "Gelir" seçili. Vergi türünü "Kurumlar" yapıp PDF’i yeniden okutun.',
};

/** By the name that the company's periods give to the fiscal year. */
function yearOfReturn(db: Db, companyId: string | null, donem: string): number | null {
  // If the return's period ends exactly on the last day of one of the company's fiscal years, say
  // 30 June, the year takes the name that the company's periods give it. In every other case, also
  // when no end day can be read, the year comes from the period text itself.
  const sonGun = donemSonuCikar(donem);
  const years = companyYears(db, companyId);
  return sonGun && years.fiscalYearAt(sonGun).endDate === sonGun
    ? years.nameAt(sonGun)
    : donemYiliCikar(donem);
}

/**
 * A label that is longer than the limit is shortened rather than refused.
 */
const cut = (label: string) => label.slice(0, LONGEST_READ_LABEL);

export function pdfOkumaSonucu(
  ctx: HandlerContext,
  input: Input,
  { satirlar, ...file }: NonNullable<Awaited<ReturnType<typeof pdfHazirla>>>,
): Teblig49Okuma {
  const { vergiTuru } = input;
  const gv = vergiTuru === 'GV';
  // The identity is read here just for its period, because the year has to be known before the
  // rates for `beyannameOku` can be chosen.
  const pdfYear = yearOfReturn(ctx.db, input.companyId, kimlikCikar(satirlar, gv).donem);
  // The year of the PDF goes before the one in the input, and last year comes last. With a chosen
  // period `baglamCoz` answers with the period's year instead: a return of 2023 read for a period
  // of 2024 gives `yil` 2024 and `pdfYear` 2023, and that difference raises the warning about the
  // period.
  const { yil, donemSonu, periodLabel } = baglamCoz(ctx, {
    ...input,
    yil: pdfYear ?? input.yil ?? lastYear(ctx),
  });
  const { kimlik, kapsamDurumu, cariToplam, ...reading } = beyannameOku(
    satirlar,
    gv,
    oranlar32Coz(legalParameterSet(ctx.db).set, donemSonu),
  );
  const guess = beyannameTuruTahmin(satirlar);
  const otherTaxpayer = input.companyId ? otherReturnWarning(ctx, input.companyId, kimlik) : null;
  // `girdi` also covers the fallback to last year. It counts only when no period is chosen, since
  // otherwise the source is `donem`.
  const withoutPeriod = pdfYear ? 'pdf' : 'girdi';
  return {
    vergiTuru,
    yil,
    kimlik,
    kapsamDurumu,
    kaynak: { ...file, tur: input.kaynak, satirSayisi: satirlar.length },
    yilKaynagi: periodLabel ? 'donem' : withoutPeriod,
    bulunan: Array.from(reading.bulunan, ([id, { tutar, kaynaklar }]) => {
      // An id without a definition is still listed, with a dash as its code and the id as its
      // name, so its amount isn't lost.
      const { kod = '—', ad = id } = KALEM_TANIMI.get(id) ?? {};
      return { id, kod, ad, kaynaklar, kapsamDisi: id.startsWith('x'), tutarMinor: decimalToMinor(tutar) };
    }),
    bilinmeyenler: reading.bilinmeyenler.map(({ label, tutar, bolum }) => ({
      label: cut(label),
      tutarMinor: decimalToMinor(tutar),
      bolum,
    })),
    saglamalar: reading.saglamalar.map(({ bolum, satir, beklenen, hesap, ok }) => ({
      bolum,
      ok,
      satir: cut(satir),
      beklenenMinor: decimalToMinor(beklenen),
      hesapMinor: decimalToMinor(hesap),
    })),
    cariToplamMinor: cariToplam && decimalToMinor(cariToplam),
    uyarilar: [
      ...(otherTaxpayer ? [otherTaxpayer] : []),
      ...(pdfYear && pdfYear !== yil
        ? [
            `Beyannamedeki dönem (${kimlik.donem}) seçili dönemle (${periodLabel}) aynı değil. Doğru dönemi seçtiğinizden emin olun.`,
          ]
        : []),
      ...(guess && guess !== vergiTuru ? [WRONG_TAX[guess]] : []),
      ...reading.uyarilar,
    ],
  };
}
