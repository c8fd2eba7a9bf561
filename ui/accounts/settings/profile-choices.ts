/** What the fields of a profile suggest, each in the order in which it is offered. */

export const DJ_TYPES = `
2-Step, 2000s, 70s, 80s, 90s, Acid House, Acid Jazz, Afro House, Afrobeat, All Genres, Alternative, Amapiano,
Ambient, Americana, Anime, Bachata, Baile Funk, Ballroom, Baltimore Club, Bar/Lounge DJ, Bass House, Bass Music,
Beatmaker, Big Beat, Bollywood, Boogie, Boom Bap, Bootleg, Breakbeat, Brostep, Chicago House, Chillout, Classic,
Club DJ, Contemporary R&B, Corporate DJ, Country, Cumbia, Dancehall, Deep House, Detroit Techno, Disco,
Disco House, Downtempo, Drum & Bass, Dub, Dubstep, EDM, Eclectic, Electro, Electro House, Experimental,
Festival DJ, Folk, Footwork, French House, Funk, Funky House, Future Bass, Future Funk, Future House, Gabber,
German Techno, Ghetto Tech, Goa Trance, Grime, Happy Hardcore, Hard Techno, Hard Trance, Hardcore, Hardstyle,
Hip Hop, House, Hybrid DJ/Producer, Indie Rock, Industrial Techno, Italo Disco, Jazz, Jazz Funk, Jersey Club,
Juke, Jump Up, Jungle, K-Pop, Karaoke DJ, Latin, Latin House, Liquid Drum & Bass, Live PA, Lounge, Mashup,
Mashup Artist, Melodic Techno, Merengue, Miami Bass, Minimal Techno, Mobile DJ, Moombahton, Multi-Genre,
Neurofunk, Nu Jazz, Nu-Disco, Old School Hip Hop, Oldies, Open Format, Other, Philly Club, Pop,
Private Events DJ, Producer, Progressive House, Progressive Trance, Psytrance, Punk, R&B, Radio DJ, Reggae,
Reggaeton, Remixes, Riddim, Rock, Roots Reggae, Salsa, School Dance DJ, Soul, Synthwave, Tech House, Tech Trance,
Techno, Throwback, Top 40, Trance, Trap, Trap Hip Hop, Tribal House, Trip Hop, Tropical House, Turntablism,
UK Bass, UK Garage, Uplifting Trance, Vaporwave, Video Game Music, Vogue, Wedding DJ`
  .trim()
  .split(/,\s+/);

/** Typed kinds take the spelling of the suggestion they match, else capitals; each is kept once. */
export function normalizeDjTypes(types: string[]): string[] {
  // Gives each entry its final spelling and leaves the given array as it is. Running the result
  // through again changes nothing, which matters because DjTypesField passes the whole list on
  // every change, not just the new entry.
  const spelled = types.map((type) => {
    // Only case is ignored, so "k-pop" finds "K-Pop" but "kpop" finds nothing. The suggestion has
    // to win over plain capitals, which would turn "edm" into "Edm" and "uk garage" into "Uk
    // Garage".
    const suggestion = DJ_TYPES.find((each) => each.toLowerCase() === type.toLowerCase());
    // Raises the first character of each run of word characters and leaves the rest alone, so
    // "lo-fi house" becomes "Lo-Fi House" and "DnB" stays "DnB".
    return suggestion ?? type.replace(/\b\w/g, (letter) => letter.toUpperCase());
  });
  // Must follow the spelling step, since a Set compares exactly. "House", "Techno", "house" are
  // first spelled "House", "Techno", "House" and then reduced to "House", "Techno", with the first
  // of each keeping its place.
  return [...new Set(spelled)];
}

/**
 * The options of CountryField, which puts the chosen name itself into the form, so renaming an
 * entry leaves values chosen under the old name without a matching option. The text is cut at each
 * comma followed by white space, line breaks included, so a name may hold spaces but no comma with
 * a space after it. Trimming first removes the line break before "Afghanistan", which would
 * otherwise be part of that name.
 */
export const COUNTRIES = `
Afghanistan, Albania, Algeria, Andorra, Angola, Antigua and Barbuda, Argentina, Armenia, Australia, Austria,
Azerbaijan, Bahamas, Bahrain, Bangladesh, Barbados, Belarus, Belgium, Belize, Benin, Bhutan, Bolivia,
Bosnia and Herzegovina, Botswana, Brazil, Brunei, Bulgaria, Burkina Faso, Burundi, Cabo Verde, Cambodia,
Cameroon, Canada, Central African Republic, Chad, Chile, China, Colombia, Comoros, Congo, Costa Rica, Croatia,
Cuba, Cyprus, Czech Republic, Democratic Republic of the Congo, Denmark, Djibouti, Dominica, Dominican Republic,
Ecuador, Egypt, El Salvador, Equatorial Guinea, Eritrea, Estonia, Eswatini, Ethiopia, Fiji, Finland, France,
Gabon, Gambia, Georgia, Germany, Ghana, Greece, Grenada, Guatemala, Guinea, Guinea-Bissau, Guyana, Haiti,
Honduras, Hungary, Iceland, India, Indonesia, Iran, Iraq, Ireland, Israel, Italy, Ivory Coast, Jamaica, Japan,
Jordan, Kazakhstan, Kenya, Kiribati, Kosovo, Kuwait, Kyrgyzstan, Laos, Latvia, Lebanon, Lesotho, Liberia, Libya,
Liechtenstein, Lithuania, Luxembourg, Madagascar, Malawi, Malaysia, Maldives, Mali, Malta, Marshall Islands,
Mauritania, Mauritius, Mexico, Micronesia, Moldova, Monaco, Mongolia, Montenegro, Morocco, Mozambique, Myanmar,
Namibia, Nauru, Nepal, Netherlands, New Zealand, Nicaragua, Niger, Nigeria, North Korea, North Macedonia, Norway,
Oman, Pakistan, Palau, Palestine, Panama, Papua New Guinea, Paraguay, Peru, Philippines, Poland, Portugal, Qatar,
Romania, Russia, Rwanda, Saint Kitts and Nevis, Saint Lucia, Saint Vincent and the Grenadines, Samoa, San Marino,
Sao Tome and Principe, Saudi Arabia, Senegal, Serbia, Seychelles, Sierra Leone, Singapore, Slovakia, Slovenia,
Solomon Islands, Somalia, South Africa, South Korea, South Sudan, Spain, Sri Lanka, Sudan, Suriname, Sweden,
Switzerland, Syria, Taiwan, Tajikistan, Tanzania, Thailand, Timor-Leste, Togo, Tonga, Trinidad and Tobago,
Tunisia, Turkey, Turkmenistan, Tuvalu, Uganda, Ukraine, United Arab Emirates, United Kingdom, United States,
Uruguay, Uzbekistan, Vanuatu, Vatican City, Venezuela, Vietnam, Yemen, Zambia, Zimbabwe`
  .trim()
  .split(/,\s+/);
