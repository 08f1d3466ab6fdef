/*
 * Takes sample invoices through file choice and saving, then checks what the program makes of
 * them. Both scenarios work in the same company, and whether an invoice is a purchase or a sale
 * follows from the side on which that company stands. Choosing a file yields a token and a
 * summary, and only a second call with the token stores the invoice. One scenario builds a
 * purchase list from stored invoices; the other chooses a stored file again to see it recognised.
 */
import { pickText } from '../actions/uploads.ts';
import { ornekXml, type SampleInvoice } from '../fixtures/invoice.ts';
import type { Leftovers } from '../scene/clean-up.ts';
import { ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/**
 * The tax number comes first and the name second. The company itself is created from the same
 * pair, so the invoices match it.
 */
const OWN = ['1234567890', 'Fatura Alan A.Ş.'] as const;
const SUPPLIER = ['5555555555', 'ŞEKERCİ ÇINAR A.Ş.'] as const;

/** The company's stored invoices; its lists of invoices too. */
const leftovers = (scene: Scene) => (companyId: string) => [
  {
    list: async () => (await scene.call('efaturaXml.liste', { companyId, includeArchived: true })).faturalar,
    archive: (change) => scene.call('efaturaXml.arsivle', { ...change, status: 'arsiv' }),
  } satisfies Leftovers,
  {
    list: () => scene.call('mutabakat.dosyalar', { companyId, includeArchived: false }),
    archive: (change) => scene.call('mutabakat.dosyaArsivle', { ...change, status: 'arsiv' }),
  } satisfies Leftovers,
];

/**
 * Both scenarios ask for this one company, and their counts are exact. The ways to list and
 * archive its earlier invoices and lists are therefore handed along.
 */
const invoicedCompany = (scene: Scene) =>
  ownCompany(scene, { name: OWN[1], taxNo: OWN[0] }, leftovers(scene));

/**
 * Stops before anything is saved, which lets portalFaturasi look at the summary of a file without
 * storing it again. The file has to be lined up before the call that asks for it.
 */
async function pick(scene: Scene, companyId: string, invoice: SampleInvoice) {
  pickText(scene, `${invoice.no}.xml`, ornekXml(invoice));
  const picked = await scene.call('efaturaXml.dosyaSec', { companyId });
  if (picked.status !== 'ok') throw new Error('Fatura dosyası açılamadı.');
  return picked;
}

async function store(scene: Scene, companyId: string, invoice: SampleInvoice): Promise<void> {
  const { token } = await pick(scene, companyId, invoice);
  await scene.call('efaturaXml.kaydet', { companyId, token });
}

/** Invoices read from files become a list that can be reconciled with the books. */
export async function faturadanMutabakat(scene: Scene): Promise<void> {
  const companyId = await invoicedCompany(scene);
  await store(scene, companyId, {
    no: 'ALS2025000000001',
    date: '2025-03-10',
    base: 1000,
    supplier: SUPPLIER,
    customer: OWN,
  });
  await store(scene, companyId, {
    no: 'ALS2025000000002',
    date: '2025-03-28',
    base: 250.5,
    supplier: SUPPLIER,
    customer: OWN,
  });
  // A sale belongs into another list.
  await store(scene, companyId, {
    no: 'STS2025000000001',
    date: '2025-03-20',
    base: 9000,
    supplier: OWN,
    customer: SUPPLIER,
  });
  const list = await scene.call('efaturaXml.mutabakatListesi', { companyId, yon: 'alis' });
  // Amounts are in kuruş: 1.250,50 is written 1_250_50 and the tax of 250,10 is written 250_10.
  // Had the sale of 9.000 slipped in, the count would be 3 and both sums far higher.
  const { rowCount, baseMinor, vatMinor } = list;
  // 1.000 and 250,50, and a fifth of both.
  scene.check(
    'liste toplamları',
    { rowCount, baseMinor, vatMinor },
    {
      rowCount: 2,
      baseMinor: 1_250_50,
      vatMinor: 250_10,
    },
  );
  await select(scene, companyId);
  const user = new User(scene.stage.window);
  await user.opens('/uyum/mutabakat?sekme=xml');
  await scene.shows('fatura', user.sees('ALS2025000000002'));
}

/** A file of the tax authority's portal names its supplier by more than his tax number, and in character references. */
export async function portalFaturasi(scene: Scene): Promise<void> {
  const companyId = await invoicedCompany(scene);
  const invoice = {
    no: 'GIB2025000000007',
    date: '2025-05-19',
    base: 400,
    gibBenzeri: true,
    supplier: SUPPLIER,
    customer: OWN,
  };
  await store(scene, companyId, invoice);
  // The same invoice is chosen once more but not saved. The summary must already count it as a
  // duplicate and not as new.
  const { yeni, mukerrer } = (await pick(scene, companyId, invoice)).ozet;
  scene.check('ikinci kez tanınır', { yeni, mukerrer }, { yeni: 0, mukerrer: 1 });
  // Exactly one invoice is expected, so anything still listed from another scenario would fail the
  // check. The base of 400 and a fifth of it make 480,00, and the supplier's name must come back
  // with its Turkish letters intact.
  const { faturalar } = await scene.call('efaturaXml.liste', { companyId });
  scene.check(
    'saklanan fatura',
    faturalar.map(({ yon, saticiVkn, saticiUnvan, odenecekMinor }) => ({
      yon,
      saticiVkn,
      saticiUnvan,
      odenecekMinor,
    })),
    [{ yon: 'alis', saticiVkn: SUPPLIER[0], saticiUnvan: SUPPLIER[1], odenecekMinor: 480_00 }],
  );
}
