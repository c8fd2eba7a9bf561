import { toldAs } from '../../../common/failures';

/** The frames of version 2.2 and their names since then. */
const LONG_NAMES: Readonly<Record<string, string>> = Object.fromEntries(
  `BUF RBUF  CNT PCNT  COM COMM  CRA AENC  ETC ETCO  EQU EQUA  GEO GEOB  GP1 GRP1  IPL IPLS  LNK LINK  MCI MCDI
  MLL MLLT  MVI MVIN  MVN MVNM  PCS PCST  PIC APIC  POP POPM  REV RVRB  RVA RVAD  SLT SYLT  STC SYTC  TAL TALB
  TBP TBPM  TCM TCOM  TCO TCON  TCP TCMP  TCR TCOP  TCT TCAT  TDA TDAT  TDR TDRL  TDS TDES  TDY TDLY  TEN TENC
  TFT TFLT  TID TGID  TIM TIME  TKE TKEY  TKW TKWD  TLA TLAN  TLE TLEN  TMT TMED  TOA TOPE  TOF TOFN  TOL TOLY
  TOR TORY  TOT TOAL  TP1 TPE1  TP2 TPE2  TP3 TPE3  TP4 TPE4  TPA TPOS  TPB TPUB  TRC TSRC  TRD TRDA  TRK TRCK
  TS2 TSO2  TSA TSOA  TSC TSOC  TSI TSIZ  TSP TSOP  TSS TSSE  TST TSOT  TT1 TIT1  TT2 TIT2  TT3 TIT3  TXT TEXT
  TXX TXXX  TYE TYER  UFI UFID  ULT USLT  WAF WOAF  WAR WOAR  WAS WOAS  WCM WCOM  WCP WCOP  WFD WFED  WPB WPUB
  WXX WXXX`
    .split(/\s\s+/)
    .map((pair) => pair.split(' ')),
);
const SHORT_NAMES = Object.fromEntries(Object.entries(LONG_NAMES).map(([short, long]) => [long, short]));

/** A frame's name in four letters. Some programs leave the short one in newer tags, with a blank or a zero behind it. */
export function longName(stored: string): string {
  const short = stored.slice(0, 3);
  return /^[ \0]?$/.test(stored.slice(3)) ? (LONG_NAMES[short] ?? short) : stored;
}

/** The name as a tag of this version has it. */
export function storedName(name: string, version: number): string {
  if (version > 2) return name.padEnd(4, '\0');
  const short = SHORT_NAMES[name] ?? name;
  if (short.length !== 3) throw toldAs('no-more-room', `A tag of version 2.2 cannot hold "${name}"`);
  return short;
}

/** What programs write into an ID3 tag for one star, two and so on. */
export const ID3_STARS = [1, 64, 128, 196, 255];
