// A shop's books. What the walk expects of them is worked out by hand beside it.

/** The end of 2024: cash 10.000 and goods 40.000, all of it capital. */
export const OPENING_ROWS = [
  { accountCode: '100', accountName: 'Kasa', debit: '10.000', credit: '' },
  { accountCode: '153', accountName: 'Ticari Mallar', debit: '40.000', credit: '' },
  { accountCode: '500', accountName: 'Sermaye', debit: '', credit: '50.000' },
];

/** 2025 as an accounting program prints it: a title, a main account above its sub-accounts, a total. */
const printout = (receivables: string, sales: string, total: string) =>
  [
    '\ufeffSMOKE DENEME A.Ş. 2025 MİZANI',
    'Hesap Kodu;Hesap Adı;Borç Bakiyesi;Alacak Bakiyesi',
    '100;Kasa;5.000,50;',
    '102;Bankalar;120.000,00;',
    '102.01;Vadesiz hesap;100.000,00;',
    '102.02;Vadeli hesap;20.000,00;',
    `120.01;Işık Gıda;${receivables};`,
    '153;Ticari Mallar;60.000,00;',
    '255;Demirbaşlar;30.000,00;',
    '257;Birikmiş Amortismanlar;;6.000,00',
    '300;Banka Kredileri;;100.000,00',
    '320.01;Güneş Toptan;;89.000,50',
    '500;Sermaye;;50.000,00',
    `600;Yurt İçi Satışlar;;${sales}`,
    '621;Satılan Ticari Mallar Maliyeti;300.000,00;',
    '632;Genel Yönetim Giderleri;50.000,00;',
    `;GENEL TOPLAM;${total};${total}`,
  ].join('\r\n');

export const FIRST_FILE = { name: 'mizan-2025.csv', text: printout('80.000,00', '400.000,00', '645.000,50') };

/** With a forgotten invoice of 15.000. */
export const CORRECTED_FILE = {
  name: 'mizan-2025-duzeltilmis.csv',
  text: printout('95.000,00', '415.000,00', '660.000,50'),
};
