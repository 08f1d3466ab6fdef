/*
 * Fills company profiles from answers kept as JSON in an older questionnaire. Each answer is
 * parsed leniently, merged under what the profile already knows, and saved only if that adds a
 * fact. The saved profile carries the id of its answer, which later answers and later runs take as
 * the sign to leave it alone.
 */
import { z } from 'zod';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listOldProfileAnswers } from '../../db/stores/denetim/audit-risk-answers.ts';
import {
  type CompanyProfile,
  getCompanyProfile,
  saveCompanyProfile,
} from '../../db/stores/sirket/company-profile.ts';

type ProfileFacts = Pick<CompanyProfile, 'foundedOn' | 'sameOwnerCompanyCount' | 'previousIzahRejected'>;

/**
 * Each field has its own catch, so a bad or absent one becomes null without costing the others.
 * Only a payload that is no object fails as a whole.
 */
const oldAnswer = z.object({
  foundedOn: z.string().refine(isIsoDate).nullable().catch(null),
  sameOwnerCompanyCount: z.int().min(0).nullable().catch(null),
  previousIzahRejected: z.enum(['evet', 'hayir']).nullable().catch(null),
});

const NOTHING: ProfileFacts = { foundedOn: null, sameOwnerCompanyCount: null, previousIzahRejected: null };

/** The known facts with their gaps filled from the old answer. */
function filled(known: ProfileFacts, old: ProfileFacts): ProfileFacts {
  // 'bilinmiyor' counts as a gap, but stays if the old answer is null; turning it into null would
  // look like a change to sameFacts.
  const izah = known.previousIzahRejected;
  return {
    foundedOn: known.foundedOn ?? old.foundedOn,
    sameOwnerCompanyCount: known.sameOwnerCompanyCount ?? old.sameOwnerCompanyCount,
    previousIzahRejected: izah === null || izah === 'bilinmiyor' ? (old.previousIzahRejected ?? izah) : izah,
  };
}

const sameFacts = (a: ProfileFacts, b: ProfileFacts): boolean =>
  a.foundedOn === b.foundedOn &&
  a.sameOwnerCompanyCount === b.sameOwnerCompanyCount &&
  a.previousIzahRejected === b.previousIzahRejected;

/**
 * What a company was once asked in the audit-risk questionnaire moves to its profile; the answers stay. The oldest
 * usable answer counts: a profile that names its source takes no other, so a second run changes nothing.
 */
export function eskiProfilYanitlariniTasi(repo: RepoContext): { olusturulan: number; tamamlanan: number } {
  const moved = { olusturulan: 0, tamamlanan: 0 };
  for (const { id: migratedFrom, companyId, payloadJson } of listOldProfileAnswers(repo.db)) {
    const old = oldAnswer.safeParse(parseJson(payloadJson)).data;
    // Read anew for each answer, so a profile saved earlier in this loop is seen with its
    // migratedFrom.
    const profile = getCompanyProfile(repo.db, companyId);
    if (!old || profile?.migratedFrom) continue;
    // Compared as text: an ISO date sorts before a timestamp of the same day, so today's date is
    // kept.
    if (old.foundedOn && old.foundedOn > repo.now) old.foundedOn = null;
    const known = profile ?? NOTHING;
    const facts = filled(known, old);
    // Must come before the save: an answer that adds nothing would otherwise mark the profile and
    // shut out a later one that does.
    if (sameFacts(facts, known)) continue;
    const reason = profile
      ? 'Şirket profilinin boş alanları eski denetim riski anketinden tamamlandı'
      : 'Şirket profili eski denetim riski anketinden taşındı';
    saveCompanyProfile(repo, { ...facts, companyId, migratedFrom }, null, reason);
    moved[profile ? 'tamamlanan' : 'olusturulan']++;
  }
  return moved;
}
