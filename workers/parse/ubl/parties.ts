/*
 * Turns the party elements of a UBL invoice into `Party` records with an identity number and a
 * name. `customerOf` chooses which element describes the buyer, and `taraf` reads it. Whatever is
 * absent comes out as null, not as an error, so callers decide what they require.
 */
import type { Party } from '#shared/beyanname/efatura/invoice.ts';
import { attributeOf, elementAt, elementsAt, textAt, type XmlElement } from './xml-model.ts';

const EFATURA_KIMLIK_TURLERI = ['VKN', 'TCKN'];
/** Their customer is the customs ministry. */
const CUSTOMS_PROFILES = ['IHRACAT', 'YOLCUBERABERFATURA'];

export function taraf(element: XmlElement | undefined): Party {
  const party = elementAt(element, 'Party');
  // The first VKN or TCKN with a number wins; identifications under other schemes are passed over.
  const identity = elementsAt(party, 'PartyIdentification', 'ID')
    .map((id) => ({
      kimlikTuru: attributeOf(id, 'schemeID')?.toUpperCase() ?? '',
      kimlikNo: id.text.replace(/\s/g, ''),
    }))
    .find(({ kimlikTuru, kimlikNo }) => kimlikNo && EFATURA_KIMLIK_TURLERI.includes(kimlikTuru));
  const person = ['FirstName', 'FamilyName'].map((name) => textAt(party, 'Person', name)).filter(Boolean);
  return {
    ...(identity ?? { kimlikTuru: null, kimlikNo: null }),
    unvan: textAt(party, 'PartyName', 'Name') ?? (person.join(' ') || null),
  };
}

export function customerOf(invoice: XmlElement, profile: string | null): Party {
  const buyer = CUSTOMS_PROFILES.includes(profile ?? '')
    ? elementAt(invoice, 'BuyerCustomerParty')
    : undefined;
  // Without a buyer element, even a customs profile falls back to the accounting customer.
  if (!buyer) return taraf(elementAt(invoice, 'AccountingCustomerParty'));
  const { kimlikTuru, kimlikNo, unvan } = taraf(buyer);
  const abroad = elementAt(buyer, 'Party', 'PartyLegalEntity');
  // A number taken from `CompanyID` leaves `kimlikTuru` null, since it is neither VKN nor TCKN.
  return {
    kimlikTuru,
    kimlikNo: kimlikNo ?? textAt(abroad, 'CompanyID')?.replaceAll(' ', '') ?? null,
    unvan: unvan ?? textAt(abroad, 'RegistrationName'),
  };
}
