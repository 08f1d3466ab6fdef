// The client, what the office follows for it, what it asks of it and what it charges.
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  ofisBelgeKaydet,
  ofisMukellefKaydet,
  ofisSozlesmeKaydet,
  ofisTahsilatKaydet,
  ofisUcretKaydet,
  ofisYukumlulukKaydet,
} from '#shared/contracts/takvim/ofis-records.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ofisTaxKey } from '#shared/parametre/tax-deadline.ts';
import {
  ofisClients,
  ofisContracts,
  ofisDocRequests,
  ofisFeePayments,
  ofisFees,
  ofisObligations,
} from '../../db/schema/index.ts';
import { listOfisClients, listOfisObligations } from '../../db/stores/takvim/office.ts';
import type { HandlerContext } from '../../router/context.ts';
import {
  afterToday,
  editedRecord,
  endsBeforeStart,
  openParent,
  refuseIfAny,
  saveRecord,
} from '../../router/records.ts';
import { assigneeProblem } from '../../users/colleagues.ts';
import { openClient, openWork } from './parents.ts';

/**
 * Goes to saveRecord together with the input. Each kind of record below has such a definition, and
 * the nouns of the contract and the fee also serve the checks of what is entered under them.
 */
const CLIENT = {
  table: ofisClients,
  noun: 'Mükellef kaydı',
  audited: ['responsibleUserId', 'reviewerUserId', 'approvalRequired'],
} as const;
const OBLIGATION = {
  table: ofisObligations,
  noun: 'Yükümlülük kaydı',
  audited: ['clientId', 'taxType'],
} as const;
const DOC_REQUEST = {
  table: ofisDocRequests,
  noun: 'Belge isteme satırı',
  audited: ['clientId', 'title', 'state'],
} as const;
const CONTRACT = {
  table: ofisContracts,
  noun: 'Hizmet sözleşmesi',
  audited: ['clientId', 'title', 'feeMinor', 'cycle'],
} as const;
/**
 * Unlike a contract, a fee outlives its company, as a payment does: loadOfisData goes on reading
 * what an archived company has left unpaid.
 */
const FEE = {
  table: ofisFees,
  noun: 'Ücret tahakkuku',
  audited: ['contractId', 'label', 'amountMinor', 'dueOn'],
  outlivesCompany: true,
} as const;
const PAYMENT = {
  table: ofisFeePayments,
  noun: 'Tahsilat kaydı',
  audited: ['feeId', 'amountMinor', 'paidOn'],
  outlivesCompany: true,
} as const;

/**
 * Refuses a second office record for a company, even if the first is archived, since loadOfisData
 * keys clients by company and would keep just one of two.
 */
export function saveClient(input: InputOf<typeof ofisMukellefKaydet>, ctx: HandlerContext) {
  const [known] = listOfisClients(ctx.db, { companyIds: [input.companyId], includeArchived: true });
  // The user already stored in that role goes along as kept, so that the check can tell an
  // unchanged choice from a new one.
  const problemOf = (field: 'responsibleUserId' | 'reviewerUserId') =>
    assigneeProblem(ctx.db, input[field], { companyId: input.companyId, kept: known?.[field] });
  refuseIfAny({
    responsibleUserId: problemOf('responsibleUserId'),
    reviewerUserId: problemOf('reviewerUserId'),
    endedOn: endsBeforeStart(input.startedOn, input.endedOn),
  });
  // Input without an id asks for a new record. What the user is told depends on the one found:
  // edit it if active, reactivate it if archived.
  if (known && !input.id)
    throw fieldError(
      'companyId',
      known.status === 'aktif'
        ? 'Bu şirket zaten ofis portföyünde; kaydı düzenleyin.'
        : 'Bu şirketin ofis kaydı arşivde; yeni kayıt açmak yerine mevcut kaydı yeniden etkinleştirin.',
    );
  return saveRecord(ctx, CLIENT, input);
}

export function saveObligation(input: InputOf<typeof ofisYukumlulukKaydet>, ctx: HandlerContext) {
  openClient(ctx, input);
  // Tax types are compared by their key, not by the text as entered. The record's own id is left
  // out, or saving it again unchanged would find itself as the twin. Archived ones count too, so a
  // tax type is reactivated rather than entered twice.
  const twin = listOfisObligations(ctx.db, { clientIds: [input.clientId], includeArchived: true }).find(
    ({ id, taxType }) => id !== input.id && ofisTaxKey(taxType) === ofisTaxKey(input.taxType),
  );
  if (twin)
    throw fieldError(
      'taxType',
      twin.status === 'aktif'
        ? 'Bu vergi türü mükellefin yükümlülükleri arasında zaten var.'
        : 'Bu vergi türünün kaydı arşivde; yeniden etkinleştirin.',
    );
  return saveRecord(ctx, OBLIGATION, input);
}

export function saveDocRequest(input: InputOf<typeof ofisBelgeKaydet>, ctx: HandlerContext) {
  const { workItemId, state, requestedOn, requestedChannel, receivedOn } = input;
  openClient(ctx, input);
  // A request may stand without work, but if it names some, both must be of the same client.
  if (workItemId && openWork(ctx, workItemId, input.companyId).clientId !== input.clientId)
    throw fieldError('workItemId', 'Dönem işi bu mükellefe ait değil.');
  // A false entry is no problem. "istendi" with neither date nor channel gives two messages, one
  // for each field. A date that is there, or isn't required, is only checked against today.
  refuseIfAny({
    state:
      state === 'taslak' &&
      (requestedOn ?? requestedChannel) &&
      'Taslak durumunda iletim tarihi ve kanalı yazılmaz; belgeyi ilettiyseniz durumu "İstendi" yapın.',
    requestedOn:
      state === 'istendi' && !requestedOn
        ? '"İstendi" için müşteriye ilettiğiniz tarih yazılmalıdır.'
        : afterToday(ctx, requestedOn, 'İletim tarihi'),
    requestedChannel:
      state === 'istendi' && !requestedChannel && '"İstendi" için iletim kanalı seçilmelidir.',
    receivedOn:
      state === 'alindi' && !receivedOn
        ? '"Alındı" için belgenin alındığı tarih yazılmalıdır.'
        : afterToday(ctx, receivedOn, 'Alınma tarihi'),
  });
  return saveRecord(ctx, DOC_REQUEST, input);
}

export function saveContract(input: InputOf<typeof ofisSozlesmeKaydet>, ctx: HandlerContext) {
  openClient(ctx, input);
  // Only the contract's own dates are compared here; the client's last day is applied on reading,
  // by endsOfContracts.
  refuseIfAny({ endsOn: endsBeforeStart(input.startsOn, input.endsOn) });
  return saveRecord(ctx, CONTRACT, input);
}

export function saveFee(input: InputOf<typeof ofisUcretKaydet>, ctx: HandlerContext) {
  const { contractId: id, companyId } = input;
  openParent(
    ctx,
    ofisContracts,
    { id, companyId },
    {
      field: 'contractId',
      noun: CONTRACT.noun,
      archived: 'Arşivdeki sözleşme seçilemez. Önce yeniden etkinleştirin.',
    },
  );
  // There is no earlier record for a new fee, so only an edit can be refused here. The contract
  // has to stay, because summarize takes the fee's client and last day from it.
  const before = editedRecord(ctx, FEE, input);
  refuseIfAny({ contractId: before && before.contractId !== id && 'Tahakkukun sözleşmesi değiştirilemez.' });
  return saveRecord(ctx, FEE, input);
}

export function savePayment(input: InputOf<typeof ofisTahsilatKaydet>, ctx: HandlerContext) {
  const { feeId: id, companyId } = input;
  openParent(
    ctx,
    ofisFees,
    { id, companyId },
    {
      field: 'feeId',
      noun: FEE.noun,
      archived: 'Arşivdeki ücret tahakkuku seçilemez. Önce yeniden etkinleştirin.',
    },
  );
  // As with a fee and its contract, a payment stays with its fee: what is paid of a fee is the sum
  // of the payments that carry its id.
  const before = editedRecord(ctx, PAYMENT, input);
  refuseIfAny({
    feeId: before && before.feeId !== id && 'Tahsilatın tahakkuku değiştirilemez.',
    paidOn: afterToday(ctx, input.paidOn, 'Tahsilat tarihi'),
  });
  return saveRecord(ctx, PAYMENT, input);
}
