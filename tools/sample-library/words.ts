/** What invented artists and titles are made of. `share` tells how much of a collection is written so. */
export interface Script {
  /**
   * Counts by artist, because the script is drawn once for each of them and their songs follow it.
   */
  share: number;
  /**
   * The part of a name that is written first. It also serves alone in stage names such as "DJ Ada
   * 7".
   */
  given: string[];
  /**
   * The part that is written second, whatever it means. The Japanese and Korean lists hold
   * surnames in `given` and personal names here, because those languages put the surname first.
   */
  family: string[];
  /**
   * Any opening may meet any ending, for titles and albums alike. The first script has 30 of each
   * and so 900 titles, the Korean one only 16, so different works can bear the same title.
   */
  openings: string[];
  endings: string[];
  /** Between the words of a name or a title. */
  gap: string;
}

/**
 * Splits at a comma with a space, so an entry may contain spaces, as "Kingsley Row" does, but
 * never that pair. It has to stand above the lists, which call it while the module loads.
 */
const split = (text: string) => text.split(', ');

/**
 * The shares add up to 1. Of 4000 artists, about 2880 get the first script and 80 the Korean one.
 * Whoever adds a script should take its share from the others, so that each number still reads as
 * a part of the whole.
 */
export const SCRIPTS: Script[] = [
  {
    share: 0.72,
    given: split(
      'Ada, Bruno, Carla, Dexter, Elin, Felix, Gloria, Hugo, Imani, Jonas, Kira, Lars, Mona, Nico, Opal, Pascal, Quinn, Rosa, Silas, Tara, Uma, Viktor, Wanda, Xenia, Yasmin, Zeno, Cleo, Otis, Marlow, Juno',
    ),
    family: split(
      'Winterfeld, Okafor, Marsh, Delacroix, Lindqvist, Tanaka-Ross, Bellweather, Castellan, Drummond, Ellery, Farrow, Greyling, Holloway, Ironwood, Jespersen, Kingsley Row, Larkspur, Montague Bay, Nightjar, Oakhurst, Pemberly, Quill, Rosendale, Silverton, Thackeray Lane, Underhill, Vandermeer, Whitlock, Yarrow, Zimmerhoff',
    ),
    openings: split(
      'Midnight, Golden, Broken, Electric, Velvet, Hollow, Crystal, Burning, Silver, Distant, Neon, Paper, Quiet, Restless, Sunday, Thunder, Violet, Wild, Copper, Second, Last, Every, No More, Bring Back the, Love in the, Under the, Back to the, Dance With the, Waiting for the, 99',
    ),
    endings: split(
      'Avenue, Bloom, Circuits, Dreams, Echoes, Fever, Gravity, Harbour, Illusion, Jungle, Kingdom, Lights, Mirror, Nights, Ocean, Parade, Queen, Rhythm, Signal, Tides, Underground, Voices, Weekend, Horizon, Youth, Zone, Machine, Shadow, Summer, Heartbeat',
    ),
    gap: ' ',
  },
  {
    share: 0.12,
    given: split('Zoé, João, Björn, Łucja, Søren, Núria, Ángel, Çağla, Đorđe, Ørjan, Étienne, Jürgen'),
    family: split(
      "Müller-Straße, Peña, Håkansson, Žižkov, Nuñez, Šťastný, D'Août, Ångström, Gonçalves, Ibáñez, Þórsson",
    ),
    openings: split('Corazón, Été, Über, Señorita, Små, Última, À la, Noć, Mañana, Für, Bésame, Ça va'),
    endings: split(
      'Perdido, Éternel, Nächte, de Fuego, Drømme, Saudação, Plage, Čaroban, Añejo, Häuser, Lumière, Ølbar',
    ),
    gap: ' ',
  },
  {
    share: 0.05,
    given: split('Алиса, Борис, Вера, Глеб, Дарья, Захар, Майя, Тимур'),
    family: split('Снегирь, Полянко, Журавель, Ясень, Ковалюк, Чайка'),
    openings: split('Белая, Ночная, Последняя, Тихая, Моя, Синяя'),
    endings: split('ночь, дорога, песня, река, весна, звезда'),
    gap: ' ',
  },
  {
    share: 0.03,
    given: split('Ελένη, Νίκος, Δάφνη, Στάθης'),
    family: split('Θαλασσινός, Αμπελάκη, Φεγγάρης'),
    openings: split('Καλοκαιρινή, Μικρή, Χρυσή'),
    endings: split('νύχτα, θάλασσα, αυγή, βροχή'),
    gap: ' ',
  },
  {
    share: 0.04,
    given: split('青木, 星野, 白川, 夏目, 月島'),
    family: split('ひかり, 蓮, さくら, 海斗, ユウキ'),
    openings: split('夜の, 東の, 夏の, 真夜中の, 銀色の'),
    endings: split('電車, ダンス, 花火, 海, シグナル, 夢'),
    gap: '',
  },
  {
    share: 0.02,
    given: split('김, 이, 박, 최'),
    family: split('하늘, 은별, 도윤, 서아'),
    openings: split('푸른, 여름, 마지막, 서울의'),
    endings: split('밤, 춤, 바다, 불빛'),
    gap: ' ',
  },
  {
    share: 0.02,
    given: split('ليلى, سامي, نور, كريم'),
    family: split('البحري, الصباح, القمري'),
    openings: split('ليالي, أغنية, نجوم'),
    endings: split('الصيف, المدينة, الحب, البحر'),
    gap: ' ',
  },
];

/**
 * An artist keeps one genre, but the spelling is drawn anew for each song, so the same artist
 * turns up under several.
 */
export interface Genre {
  /** As tags spell it: not every label agrees. */
  names: string[];
  /**
   * Lower end of the range from which a song's whole BPM is drawn; it must not exceed `fastest`. A
   * detected tempo may stray past either end by up to 0.3, so House can reach down to 117.7.
   */
  slowest: number;
  fastest: number;
}

/**
 * A name listed twice is drawn more often, as "House" is here. "Pop; Dance" remains a single
 * genre, since nothing splits it at the semicolon.
 */
export const GENRES: Genre[] = [
  { names: ['House', 'House', 'Deep House', 'house'], slowest: 118, fastest: 126 },
  { names: ['Tech House', 'Tech-House', 'Minimal / Deep Tech'], slowest: 124, fastest: 130 },
  { names: ['Techno', 'Techno (Peak Time / Driving)'], slowest: 128, fastest: 146 },
  { names: ['Hip-Hop', 'Hip Hop', 'Rap', 'Hip-Hop/Rap'], slowest: 72, fastest: 104 },
  { names: ['Pop', 'Dance Pop', 'Pop; Dance'], slowest: 92, fastest: 130 },
  { names: ['Drum & Bass', 'DnB', 'Drum and Bass'], slowest: 170, fastest: 178 },
  { names: ['Disco', 'Nu Disco', 'Funk / Disco'], slowest: 108, fastest: 124 },
  { names: ['R&B', 'R&B/Soul', 'Soul'], slowest: 62, fastest: 112 },
  { names: ['Afrobeats', 'Amapiano'], slowest: 98, fastest: 115 },
  { names: ['Reggaeton', 'Latin', 'Dembow'], slowest: 86, fastest: 118 },
  { names: ['Trance', 'Progressive Trance'], slowest: 130, fastest: 142 },
  { names: ['UK Garage', 'Speed Garage'], slowest: 128, fastest: 136 },
  { names: ['Rock', 'Indie Dance'], slowest: 96, fastest: 148 },
  { names: ['Ambient'], slowest: 60, fastest: 90 },
];

/** Both notations, as different programs write them. */
export const KEYS = split(
  '8A, 9A, 4A, 5A, 11B, 8B, 1A, 12A, 7A, 10B, 2A, 6B, Am, Em, F#m, C, G, Db, Ebm, Bbm, Abm, D minor, A major, Fm',
);

/**
 * About two songs in five carry one of these. "Kite & Anchor" has an ampersand, as some genres do,
 * so it must be escaped wherever it goes into XML.
 */
export const LABELS = split(
  'Northquay, Paper Lantern Records, Low Tide Audio, Kite & Anchor, Subfloor Nine, Marmalade Wax, Glasshouse Digital, Vier Viertel',
);

/**
 * About one song in four gets one of these. Its versions inherit it, while a copy loses it.
 */
export const COMMENTS = split(
  'Warm up, PEAK TIME, closing, Great vocals, check intro, www.example.com, 7 - Energy, Clean edit for weddings',
);
