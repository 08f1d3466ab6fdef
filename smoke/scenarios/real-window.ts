/*
 * Covers behaviour that needs a real browser window: the guard on a half-filled form, copying and
 * searching a partly drawn list, and the preview of uploaded documents. Each scenario creates its
 * own company, selects it and then works through the screen. Small scripts run in the page to read
 * what the browser itself reports, such as a cancelled event, the clipboard text or a decoded
 * picture.
 */
import { pressKey } from '../actions/fields.ts';
import { pickFixture, pickText } from '../actions/uploads.ts';
import { encodePng, samplePortraitBitmap } from '../fixtures/portrait.ts';
import { buildTextPdf } from '../fixtures/text-pdf.ts';
import { afterPaint, waitUntil } from '../probes.ts';
import { ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

const QUESTION = '[role="alertdialog"]';
const DRAWER = '[role="dialog"]';
const CHEQUES = '/nakit/alinan-cekler';

/** What was typed stays unless its user gives it up, whichever way he leaves; without anything typed nobody is asked. */
export async function yarimCek(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  const companyId = await ownCompany(scene, { name: 'Yarım Çekli A.Ş.' });
  await select(scene, companyId);
  await user.opens(CHEQUES);
  await user.presses('Çek ekle');
  // dispatchEvent returns false when a listener cancels the event, so true means the window may
  // close. The event is only simulated and the window stays open.
  const closes = () => window.run<boolean>(`dispatchEvent(new Event('beforeunload', { cancelable: true }))`);
  await user.sees('Çek numarası', DRAWER);
  scene.check('boş form pencereyi tutmaz', await closes());
  await user.writes('Çek numarası', '880001', DRAWER);
  await afterPaint(window);
  scene.check('yarım form pencereyi tutar', await closes(), false);
  // The ways are functions, so each attempt to leave starts in its own turn and not while the
  // table is built.
  const ways: Readonly<Record<string, () => Promise<unknown>>> = {
    Escape: () => pressKey(window, 'Escape'),
    'başka ekran': () => user.opens('/yonetim/yardim'),
  };
  for (const [way, leave] of Object.entries(ways)) {
    await leave();
    await user.presses('Vazgeç', QUESTION);
    // The question must be gone before the next way is tried, or the next press could meet the old
    // one.
    await waitUntil(window, `!document.querySelector('${QUESTION}')`);
    const typed = `[...document.querySelectorAll('${DRAWER} input')].some(({ value }) => value === '880001')`;
    scene.check(`${way}: yazılan durur`, await window.run(typed));
  }
  await pressKey(window, 'Escape');
  await user.presses('Değişiklikleri bırak', QUESTION);
}

/**
 * Gives the cheque numbers 880000 to 880259, which is the range that the pattern for the copied
 * text covers.
 */
const ROWS = 260;

/** A list that draws only the rows in view is copied whole, and the browser's search meets its last row. */
export async function uzunListe(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  const companyId = await ownCompany(scene, { name: 'Çok Çekli A.Ş.' });
  for (let number = 0; number < ROWS; number++)
    await scene.call('cheques.create', {
      companyId,
      direction: 'alinan',
      chequeNo: String(880_000 + number),
      bankName: 'Ova Bank',
      dueDate: '2027-06-30',
      amountMinor: 1_000_00,
      currency: 'TRY',
    });
  await select(scene, companyId);
  await user.opens(CHEQUES);
  await user.sees('880000', 'main');
  const drawn = await window.run<number>(`document.querySelectorAll('main tbody tr').length`);
  // If every row were drawn, the checks for copying and searching would prove nothing about the
  // rows out of view.
  scene.check('satırların bir bölümü çizilidir', drawn < ROWS);
  // The listener sits on the window, so it reads the clipboard data after handlers further down
  // the page have filled it. The copy command fires the event synchronously, which is why the text
  // is ready when the function returns.
  const copied = await window.run<string>(`(() => {
    const table = document.querySelector('main table');
    getSelection().selectAllChildren(table);
    let text = '';
    addEventListener('copy', ({ clipboardData }) => { text = clipboardData.getData('text/plain'); }, { once: true });
    document.execCommand('copy');
    getSelection().removeAllRanges();
    return text;
  })()`);
  // The count must be exact: a row left out or copied twice fails.
  scene.check('kopyalanan çekler', copied.match(/8800\d\d|8801\d\d|8802\d\d/g)?.length, ROWS);
  // A simulated key press does not open the browser's own search, so only the page's listener can
  // react to it. After that, find() has to meet 880259, the number of the last row.
  await window.run(`dispatchEvent(new KeyboardEvent('keydown', { key: 'f', ctrlKey: true }))`);
  scene.check('aranan son satır', await window.run(`find('${880_000 + ROWS - 1}')`));
}

/** A customer's PDF, picture and text are shown in the window. */
export async function belgeOnizleme(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  const companyId = await ownCompany(scene, { name: 'Belgeli A.Ş.' });
  const { id: customerId } = await scene.call('musteri.customerCreate', { companyId, title: 'Çelik' });
  // Each upload takes the file picked just before it, so picks and uploads must alternate.
  const upload = () => scene.call('musteri.documentUpload', { customerId, docType: 'diger' });
  pickFixture(scene, 'sözleşme.pdf', buildTextPdf(['Sozlesme']));
  await upload();
  pickFixture(scene, 'kaşe.png', encodePng(samplePortraitBitmap()));
  await upload();
  pickText(scene, 'not.txt', 'Ödeme 30 gün');
  await upload();
  await select(scene, companyId);
  // Until its preview has loaded, each expression stays falsy, because optional chaining turns a
  // missing element into undefined. That makes them fit for polling.
  const shown: Readonly<Record<string, string>> = {
    'sözleşme.pdf': `document.querySelector('${DRAWER} iframe')?.contentDocument?.contentType === 'application/pdf'`,
    'kaşe.png': `document.querySelector('${DRAWER} img')?.naturalWidth > 0`,
    'not.txt': `document.querySelector('${DRAWER} iframe')?.contentDocument?.body.innerText.includes('30 gün')`,
  };
  await user.opens('/musteri/belgeler');
  for (const [name, script] of Object.entries(shown)) {
    await user.opensRow(name);
    scene.check(name, await waitUntil(window, script));
    await pressKey(window, 'Escape');
    // A drawer still open would let the next round look at the previous document.
    await waitUntil(window, `!document.querySelector('${DRAWER}')`);
  }
}
