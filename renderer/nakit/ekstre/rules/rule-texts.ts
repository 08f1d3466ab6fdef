/*
 * Puts statement rules into words, as a condition line for a single rule and as a summary of the
 * whole list. The condition joins the parts that apply and drops the others. The summary works
 * from the rules and their hit counts: it sorts active rules into those not applied and those
 * matching nothing, then phrases the state, the warnings and the next steps.
 */
import type { OzetDikkati, OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import type { StatementRule, StatementRuleList } from '#shared/contracts/nakit/statement-rules.ts';
import { STATEMENT_RULE_DIRECTION_LABELS } from '#shared/nakit/ekstre/vocabulary.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';

/**
 * Without a currency there is nothing to show, which fits the form saving one only along with a
 * bound. Comparing with null keeps 0 as a real bound. From 10000 with no upper end gives "en az",
 * and 10000 to 25000 gives both amounts joined by a dash.
 */
function boundsText({ amountFromMinor: from, amountToMinor: to, currency }: StatementRule): string | null {
  if (!currency) return null;
  const money = (minor: number) => formatMoneyMinor(minor, currency);
  if (from === null) return to === null ? null : `en çok ${money(to)}`;
  return to === null ? `en az ${money(from)}` : `${money(from)} – ${money(to)}`;
}

/**
 * Match text, direction, amounts and account are joined by a middle dot. Parts that are false,
 * null or empty are filtered out, so no stray separators appear.
 */
export function kosulMetni(rule: StatementRule): string {
  const { pattern, direction } = rule;
  const match = {
    esittir: `Açıklama "${pattern}" ile aynı`,
    regex: `Açıklama "${pattern}" düzenli ifadesine uyuyor`,
    icerir: `Açıklamada "${pattern}" geçiyor`,
  }[rule.matchType];
  // A rule for any direction says nothing about it. For the others, a bracketed explanation in the
  // label is cut off, so a label shaped like "A (B)" yields "A".
  const way = direction !== 'her' && STATEMENT_RULE_DIRECTION_LABELS[direction].split(' (')[0];
  return [match, way, boundsText(rule), rule.bankAccountLabel].filter(Boolean).join(' · ');
}

const EKSTRE_KURAL_KAPSAMI =
  'Kurallar yalnız bu şirketin ekstrelerine uygulanır; tutarları ve eşleşmeleri değiştirmez.';
const NAMED_RULES = 3;

/**
 * Keeps warnings short: with five rules the first three are named, followed by "ve diğerleri".
 * With exactly three, nothing is added.
 */
const namesOf = (rules: readonly StatementRule[]) =>
  rules
    .slice(0, NAMED_RULES)
    .map(({ name }) => name)
    .join(', ') + (rules.length > NAMED_RULES ? ' ve diğerleri' : '');

/**
 * Returns a list of one or none for spreading into a larger list. The condition may be a count,
 * since 0 is falsy. The item is built either way, so it must not fail when the condition does not
 * hold.
 */
const when = <Item>(holds: unknown, item: Item): Item[] => (holds ? [item] : []);

/**
 * Returns early with starting advice when there are no rules. Otherwise the figures about hits and
 * warnings rest on active rules, and passive ones are merely counted.
 */
export function ekstreKuralOzetiOlustur({
  rules,
  hitCounts,
  statementCount,
  lineCount,
  maxActive,
}: StatementRuleList): OzetGirdisi {
  const kapsam = [EKSTRE_KURAL_KAPSAMI];
  if (!rules.length)
    return {
      neOluyor: [
        'Henüz ekstre kuralı tanımlanmadı; satırlar yalnız programın kendi anahtar sözcük kurallarıyla sınıflanıyor.',
      ],
      bekliyor: [
        'Her ay tekrar eden bir satır için ekstre ayrıntısında "Bu satırdan kural oluştur" deyin ya da "Yeni kural" ile başlayın.',
      ],
      kapsam,
    };
  const active = rules.filter(({ status }) => status === 'aktif');
  const passive = rules.length - active.length;
  // A rule missing from the counts adds 0. Passive rules are left out, so counts of 8 and 4 for
  // active rules give 12 whatever a passive one holds.
  const caught = active.reduce((sum, { id }) => sum + (hitCounts[id] ?? 0), 0);
  const unapplied = active.filter(({ notApplied }) => notApplied);
  // Without any lines every rule would look idle, hence the check on lineCount. Rules that are not
  // applied are left out because they have their own warning, so no rule is named in both.
  const idle = active.filter(({ id, notApplied }) => lineCount > 0 && !notApplied && !hitCounts[id]);
  // With no active statement, a sentence saying so replaces the counts, which would otherwise read
  // as zero out of zero.
  const effect = statementCount
    ? `Etkin ${statementCount} ekstrenin ${formatInteger(lineCount)} satırından ${formatInteger(caught)} tanesini kurallarınız sınıflıyor.`
    : 'Etkin ekstre olmadığı için henüz hiçbir satıra uygulanmadı.';
  // The note on priority and the one on new statements are always present, while the others depend
  // on their counts. The limit warning already appears when the number of active rules equals
  // maxActive, as there is no room for another then.
  return {
    neOluyor: [`${active.length} etkin kural var${passive ? ` (${passive} pasif)` : ''}. ${effect}`],
    dikkat: [
      ...when<OzetDikkati>(unapplied.length, {
        onem: 'orta',
        metin: `${unapplied.length} etkin kural uygulanmıyor, çünkü düzenli ifade kalıbı güvenlik denetiminden geçmiyor: ${namesOf(unapplied)}.`,
      }),
      ...when<OzetDikkati>(idle.length, {
        onem: 'dusuk',
        metin: `${idle.length} etkin kural mevcut ekstrelerde hiçbir satıra uymuyor: ${namesOf(idle)}.`,
      }),
      ...when<OzetDikkati>(active.length >= maxActive, {
        onem: 'orta',
        metin: `Etkin kural sayısı üst sınıra (${maxActive}) ulaştı; yeni kural için kullanılmayanları pasife alın.`,
      }),
      {
        onem: 'bilgi',
        metin:
          'Birden çok kural aynı satıra uyarsa öncelik sayısı küçük olan kazanır; elle sınıflandırılmış satıra kural uygulanmaz.',
      },
    ],
    bekliyor: [
      ...when(
        unapplied.length,
        'Uygulanmayan kuralların düzenli ifadesini sadeleştirin ya da kuralı pasife alın.',
      ),
      ...when(idle.length, 'Hiçbir satıra uymayan kuralları gözden geçirin ya da pasife alın.'),
      'Yeni ekstre yüklediğinizde kurallar kendiliğinden uygulanır; ek bir işlem gerekmez.',
    ],
    kapsam,
  };
}
