import {
  CASH_FLOW_CLASS_CODES,
  CASH_FLOW_CLASS_LABELS,
  type CashFlowClassCode,
} from '../analiz/tablolar/cash-flow-classes.ts';
import type { StoredStatementRule } from '../contracts/nakit/statement-rules.ts';
import { foldText } from '../text/folding.ts';
import { firmWords } from '../text/party-key.ts';
import { isBetweenAccounts, isExchange } from './ekstre/own-transfers.ts';
import type { FlowClassSource } from './ekstre/vocabulary.ts';
import {
  FLOW_CLASS_RECORD_RULES,
  type LedgerEvidence,
  ledgerRule,
  type MatchedInfo,
  recordRule,
} from './flow-class-evidence.ts';
import { type FlowClassEvidence, keywordRule } from './flow-class-keywords.ts';
import type { NamedHolder } from './named-holder.ts';

export interface LineFacts {
  amountMinor: number;
  description: string;
  counterparty: string | null;
  /** The user's correction of this line. */
  override: string | null;
  muavin: LedgerEvidence | null;
  matched: MatchedInfo | null;
  userRule: StoredStatementRule | null;
  /** Whom it names of those who have an account in the books; asked only where nothing surer tells. */
  findHolder?: () => NamedHolder | null;
  /** The money only went from one of the company's accounts to another. */
  ownTransfer: boolean;
  /** Its text tells of nothing but an exchange of currency, or a transfer, between the company's own accounts. */
  saysOwnMoney?: boolean;
}

export interface LineClassification extends FlowClassEvidence {
  /** What the line would get without the correction. */
  ruleClass: CashFlowClassCode;
  ruleSource: FlowClassSource;
  ruleBasis: string;
  overridden: boolean;
  userRule: StoredStatementRule | null;
}

const NO_EVIDENCE: FlowClassEvidence = {
  flowClass: 'DIGER',
  source: 'varsayilan',
  basis:
    'Eşleşen kayıt, muavin karşı hesabı ya da tanınan anahtar sözcük yok; satır "Diğer" sınıfında. Sınıfı satır menüsünden düzeltebilirsiniz.',
};

const OWN_TRANSFER: FlowClassEvidence = {
  flowClass: 'DIGER',
  source: 'anahtar',
  basis:
    'Açıklamada yalnız şirketin kendi adı geçiyor ve başka bir hesabında aynı tutarlı karşı hareket var: hesaplar arası aktarım.',
  isOwnMoney: true,
};

const SAYS_OWN_MONEY: FlowClassEvidence = {
  flowClass: 'DIGER',
  source: 'anahtar',
  basis:
    'Açıklama yalnız şirketin kendi hesapları arasındaki aktarımı ya da döviz alım satımını anlatıyor; işletme faaliyetlerine girmez.',
  isOwnMoney: true,
};

/** A user may have matched such a text with a customer's payment. */
const isPlannedAsOwn = ({ title }: MatchedInfo): boolean =>
  isExchange(title ?? '') || isBetweenAccounts(title ?? '');

/** The name of a supplier may hold any word, also on his invoice. */
const OF_INVOICE = /\b(?:fatura|ft\b|fat\b|siparis)/;

type Classes = readonly (CashFlowClassCode | undefined)[];
const TRADE: Classes = ['MUSTERI_TAHSILAT', 'TEDARIKCI_ODEME'];
/** What the words of firms' names are taken for: "Demir Makine", "Ortaklar Gıda". */
const OF_NAMES: Classes = ['YATIRIM', 'ORTAK', 'PERSONEL', 'KIRA'];
/** With partners these are the partners' money: "Ali Erdem borç geri ödeme". */
const LENT: Classes = ['FAIZ', 'KREDI_ANAPARA', 'YATIRIM'];
const SENT = /\b(?:eft|havale|hvl|fast|swift|odeme\w*)\b/;
/** Also with its legal form; not "ATM para çekme Ali Erdem", whose card it was. */
const isNothingElse = (besideName: string): boolean =>
  firmWords(besideName).every((word) => /^\d+$/.test(word));
const HOW_SENT = /\b(?:giden|gelen|eft|havale|hvl|fast|swift|gonder\w*|alici)\b/g;

/** A known name may hold any word, and its account tells whose money it was where the others don't say what for. */
function toldClass({
  amountMinor,
  description,
  counterparty,
  findHolder,
}: Pick<LineFacts, 'amountMinor' | 'description' | 'counterparty' | 'findHolder'>): FlowClassEvidence | null {
  const told = keywordRule(amountMinor, description, counterparty);
  const holder = findHolder?.();
  if (!holder) return told;
  const { accountCode, accountName, label, words } = holder;
  const isPartners = holder.flowClass === 'ORTAK';
  const mayBeHis: Classes = [undefined, ...TRADE, ...OF_NAMES, ...(isPartners ? LENT : [])];
  if (!mayBeHis.includes(told?.flowClass)) return told;
  // As often as the name stands there: "Demir Makine makine alımı" pays for a machine, "Demir Makine - Demir Makine" doesn't.
  const said = foldText(description).split(' ');
  const timesIn = (text: readonly string[], word: string) => text.filter((one) => one === word).length;
  const parts = words.filter((word) => said.includes(word));
  // The counterparty alone may name him, or name him in full.
  const named = parts[0] === words[0] ? Math.min(...parts.map((word) => timesIn(said, word))) : 0;
  const besideName = said
    .filter((word, index) => !words.includes(word) || timesIn(said.slice(0, index), word) >= named)
    .join(' ');
  const purpose = keywordRule(amountMinor, besideName.replace(HOW_SENT, ''), null);
  const isHis = purpose
    ? isPartners && LENT.includes(purpose.flowClass)
    : SENT.test(besideName) || isNothingElse(besideName);
  if (!isHis) return OF_NAMES.includes(told?.flowClass) ? purpose : told;
  const ofTrade = amountMinor > 0 ? 'MUSTERI_TAHSILAT' : 'TEDARIKCI_ODEME';
  const flowClass = TRADE.includes(holder.flowClass) ? ofTrade : holder.flowClass;
  return flowClass === told?.flowClass
    ? told
    : {
        flowClass,
        source: 'anahtar',
        basis: `Açıklamada adı geçenin son mizandaki hesabı ${accountCode} ${accountName}: ${label}.`,
      };
}

/** A transfer's text often tells only that money came or went; what it was planned for tells more. */
function plannedClass({
  amountMinor,
  matched,
  ...line
}: Pick<LineFacts, 'amountMinor' | 'description' | 'counterparty' | 'matched' | 'findHolder'>) {
  const told = toldClass({ amountMinor, ...line });
  if (matched?.table !== 'cashflow_items' || (matched.kind !== 'tahsilat' && matched.kind !== 'odeme'))
    return told;
  const title = matched.title ?? '';
  const purpose = foldText(title).replace(foldText(matched.counterparty ?? ''), '');
  const planned = OF_INVOICE.test(purpose) ? null : keywordRule(amountMinor, purpose, null);
  const isPlain = !told || told.flowClass === FLOW_CLASS_RECORD_RULES.value.cashflowKinds[matched.kind];
  return planned && isPlain && planned.flowClass !== told?.flowClass
    ? {
        ...planned,
        source: 'eslesme' as const,
        basis: `Satır “${title}” kalemine eşleşmiş; kalemin adı neyin ödendiğini söylüyor.`,
      }
    : told;
}

export function ruleClassOf({ userRule, muavin, matched, ...line }: LineFacts): FlowClassEvidence {
  if (userRule)
    return {
      flowClass: userRule.flowClass,
      source: 'kural',
      basis: `Satır "${userRule.name}" kuralına uyuyor.`,
    };
  const known = ledgerRule(muavin) ?? recordRule(matched, true) ?? (line.ownTransfer ? OWN_TRANSFER : null);
  if (known) return known;
  const planned = plannedClass({ ...line, matched });
  const isOwn = line.saysOwnMoney && (!matched || isPlannedAsOwn(matched));
  if (isOwn && (!planned || planned.flowClass === 'DIGER')) return SAYS_OWN_MONEY;
  return planned ?? recordRule(matched, false) ?? NO_EVIDENCE;
}

/** A correction that names a class of another version counts as none. */
export function classifyLine(facts: LineFacts): LineClassification {
  const { flowClass: ruleClass, source: ruleSource, basis: ruleBasis, isOwnMoney } = ruleClassOf(facts);
  const corrected = CASH_FLOW_CLASS_CODES.find((code) => code === facts.override);
  return {
    flowClass: corrected ?? ruleClass,
    source: corrected ? 'kullanici' : ruleSource,
    basis: corrected
      ? `Kullanıcı bu satırı "${CASH_FLOW_CLASS_LABELS[corrected]}" olarak düzeltti (kural sınıfı: ${CASH_FLOW_CLASS_LABELS[ruleClass]}).`
      : ruleBasis,
    ruleClass,
    ruleSource,
    ruleBasis,
    overridden: corrected !== undefined,
    isOwnMoney: !corrected && isOwnMoney === true,
    userRule: corrected ? null : facts.userRule,
  };
}
