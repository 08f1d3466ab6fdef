/*
 * Confirms the plates a user chose from a table of waiting ones and puts their activity codes on
 * the company cards. Every choice is judged before anything is written, since two plates that
 * contradict each other on one company show up only when the whole set is known. A choice that
 * passes has its file stored and its code handed to confirmNace; one that fails judgement is
 * collected with its reason. The table itself, shared in memory through the router, changes only
 * after the commit.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { levhaSatiri } from '#shared/belge/levha/tablo.ts';
import type { zirveKlsLevhaOnayla } from '#shared/contracts/belge/levha-oturum.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { NaceSuggestion } from '#shared/sirket/companies/nace-suggestion.ts';
import type { FileStore } from '../../files/file-store.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { confirmNace } from '../../sirket/companies/nace-service.ts';
import { storePlate } from './company-plate.ts';
import { bekleyenLevhalar, companiesOfUser, type LevhaKalemi, levhaOturumlari } from './plate-tables.ts';

type Input = InputOf<typeof zirveKlsLevhaOnayla>;
type Outcome = ResultOf<typeof zirveKlsLevhaOnayla>;
type Choice = Input['kalemler'][number];

/**
 * What judge hands on for a choice that may be written; a refusal is a plain string, so `typeof`
 * tells the two apart.
 */
interface Confirmation extends Choice {
  plate: LevhaKalemi;
  company: Company;
  oneri: NaceSuggestion;
}

/** Writes the codes of the chosen plates onto their companies' cards; one that can't be written stops no other. */
export function confirmPlates(
  router: Router,
  files: FileStore,
  { oturum, kalemler }: Input,
  ctx: HandlerContext,
): Outcome {
  // A missing table yields undefined, which equals no user id, so it ends in the same error as a
  // table of another user.
  const session = levhaOturumlari(router).get(oturum);
  if (session?.userId !== ctx.requireUser().id)
    throw new ZvError('DOGRULAMA', 'Levha okuma oturumu bulunamadı. Klasörü yeniden seçin.');
  const plates = bekleyenLevhalar(router, oturum);
  const companies = companiesOfUser(ctx);
  // A key sent twice is judged once: the last choice wins but keeps the first one's place, so D1,
  // D2, D1 becomes D1 (as sent last), D2.
  const judged = [...new Map(kalemler.map((choice) => [choice.key, choice])).values()].map((choice) => ({
    key: choice.key,
    verdict: judge(choice, plates.get(choice.key), companies, ctx.nowDate),
  }));
  // Refused plates are left out, so they can't block another plate of the same company.
  const sound = judged.flatMap(({ verdict }) => (typeof verdict === 'string' ? [] : verdict));

  const written = new Set<string>();
  const yazilamayan: Outcome['yazilamayan'] = [];
  const refuse = (key: string, neden: string) =>
    yazilamayan.push({ key, dosyaAdi: plates.get(key)?.fileName ?? null, neden });
  // Companies are compared by identity, which works because judge finds them all in the one
  // `companies` array. If D1 says code A and D2 code B for one company, both are refused; if both
  // say A, D1 is written and D2 merely marked as done.
  for (const { key, verdict } of judged) {
    if (typeof verdict === 'string') refuse(key, verdict);
    // Which of two plates is the newer one, only the user knows; where both say the same, it doesn't matter.
    else if (
      sound.some(({ company, oneri }) => company === verdict.company && oneri.code !== verdict.oneri.code)
    )
      refuse(key, 'Aynı şirket için birden çok levha seçildi; yalnız güncel olanı seçip yeniden onaylayın.');
    else {
      // A second write for the same company would present the `version` that was read before the
      // first one.
      if (!written.has(verdict.company.id)) write(verdict, files, ctx);
      written.add(verdict.company.id);
      // The bytes are let go, but the entry stays with its `sha256`, so levhaTablodaMi still
      // recognises the same file when it is downloaded again.
      const gone = { ...verdict.plate, tampon: new Uint8Array(), yazildigiSirket: verdict.company.id };
      // Marked only after the commit, so that a rollback leaves the plate waiting in the table.
      ctx.afterCommit(() => void session.kalemler.set(key, gone));
    }
  }
  // Counts companies, not plates: two plates with the same code for one company add one.
  return { yazilan: written.size, yazilamayan };
}

/** What a chosen plate would write, or why it can't: by the cards as they stand now, not as the window saw them. */
function judge(
  choice: Choice,
  plate: LevhaKalemi | undefined,
  companies: readonly Company[],
  time: Date,
): Confirmation | string {
  if (!plate) return 'Levha artık tabloda değil.';
  const row = levhaSatiri(choice.key, plate, companies, time);
  const { hedef, oneri, neden, onayEngeli, oncelikCelismesi } = row;
  const company = companies.find(({ id }) => id === hedef?.companyId);
  // A closed company is among the obstacles: the call names none, so the router's guard doesn't see it.
  if (!company || !oneri || onayEngeli) return neden ?? onayEngeli ?? 'Levhadan faaliyet kodu okunamadı.';
  if (oncelikCelismesi && !choice.oncelikliKaynagiDegistir) return oncelikCelismesi;
  // A plate with a path is read again from disk; a downloaded one has an empty path and uses its
  // bytes in memory.
  const tampon = plate.path ? unchangedFile(plate) : plate.tampon;
  if (!tampon) return 'Levha dosyası okunduktan sonra değişti ya da taşındı; klasörü yeniden seçin.';
  return { ...choice, plate: { ...plate, tampon }, company, oneri };
}

/**
 * Gives back the very bytes it hashed, so a later change on disk can't reach the stored file. A
 * missing `sha256` matches nothing and gives null, as does a file that can't be read.
 */
function unchangedFile({ path, sha256 }: LevhaKalemi): Uint8Array | null {
  try {
    const bytes = readFileSync(path);
    return createHash('sha256').update(bytes).digest('hex') === sha256 ? bytes : null;
  } catch {
    return null;
  }
}

function write(
  { plate, company, oneri, oncelikliKaynagiDegistir }: Confirmation,
  files: FileStore,
  ctx: HandlerContext,
): void {
  const { id: companyId, version } = company;
  // The file comes first because confirmNace takes its id.
  const fileId = storePlate(files, ctx, companyId, plate.fileName, plate.tampon);
  const { code: naceCode, source, detail, classification } = oneri;
  confirmNace(
    { companyId, version, naceCode, source, detail, classification, fileId, oncelikliKaynagiDegistir },
    ctx,
  );
}
