import type { DuplicateConfidence, DuplicateType, MatchReasoning } from '../../common/duplicates';
import { type BpmSimilarity, calculateBPMSimilarity } from './bpm-similarity';
import type { Fingerprint } from './fingerprint';
import { calculateFingerprintSimilarity } from './fingerprint-similarity';
import { compareArtists, compareTitles, shouldCompareStrings, toWords } from './text-similarity';

export interface MatchableTrack {
  artist: string;
  title: string;
  bpm?: number;
  filePath: string;
  /** Bytes and seconds as the tags have them; 0 when unknown. */
  fileSize: number;
  duration: number;
  fingerprint?: Fingerprint;
}

/** All scores from 0 to 100. */
export interface PairScores {
  overall: number;
  artistScore: number;
  titleScore: number;
  bpmScore: number;
  fingerprintScore?: number;
  /** What the fingerprints say, in words. */
  fingerprintMatch?: string;
  confidence: DuplicateConfidence;
  /** Left out for a pair that was not worth comparing. */
  duplicateType?: DuplicateType;
}

interface TrackMatchScore extends PairScores {
  reasoning: MatchReasoning;
}

export type NameScores = Pick<PairScores, 'artistScore' | 'titleScore'>;
type FieldScores = NameScores & Pick<PairScores, 'overall' | 'fingerprintScore'>;

export function calculateTrackMatchScore(one: MatchableTrack, other: MatchableTrack): TrackMatchScore {
  const names = compareNames(prepareName(one), prepareName(other));
  if (!names) return createLowConfidenceScore('Length difference too large');
  const scores = compareTracks(one, other, names);
  return { ...scores, reasoning: explainScores(one, other, scores) };
}

/** Artist and title, made ready for many comparisons. */
export interface PreparedName extends Pick<MatchableTrack, 'artist' | 'title'> {
  artistWords: string;
  titleWords: string;
}

export function prepareName({ artist, title }: Pick<MatchableTrack, 'artist' | 'title'>): PreparedName {
  return { artist, title, artistWords: toWords(artist), titleWords: toWords(title) };
}

/** Nothing when they are hopelessly different. */
export function compareNames(one: PreparedName, other: PreparedName): NameScores | undefined {
  if (!shouldCompareStrings(one.title, other.title) || !shouldCompareStrings(one.artist, other.artist))
    return undefined;
  return {
    artistScore: compareArtists(one.artistWords, other.artistWords),
    titleScore: compareTitles(one.titleWords, other.titleWords),
  };
}

export function compareTracks(one: MatchableTrack, other: MatchableTrack, names: NameScores): PairScores {
  const { artistScore, titleScore } = names;
  const bpmScore = calculateBPMSimilarity(one.bpm, other.bpm).score * 100;
  const fingerprint =
    one.fingerprint && other.fingerprint && calculateFingerprintSimilarity(one.fingerprint, other.fingerprint);
  const fingerprintScore = fingerprint?.score;
  // A failed comparison of fingerprints counts against the pair like a low one.
  const overall = weigh(names, bpmScore, fingerprintScore);
  const fields = { overall, artistScore, titleScore, fingerprintScore };
  return {
    overall,
    artistScore,
    titleScore,
    bpmScore,
    fingerprintScore,
    fingerprintMatch: fingerprint?.reason,
    confidence: determineConfidence(fields),
    duplicateType: classifyDuplicateType(one, other, fields),
  };
}

export function explainScores(one: MatchableTrack, other: MatchableTrack, scores: PairScores): MatchReasoning {
  const { artistScore, titleScore, fingerprintMatch } = scores;
  return {
    artistMatch: textFor(artistScore, ARTIST_TEXTS),
    titleMatch: textFor(titleScore, TITLE_TEXTS),
    bpmMatch: bpmText(calculateBPMSimilarity(one.bpm, other.bpm)),
    ...(fingerprintMatch && { fingerprintMatch }),
    ...(one.fileSize && other.fileSize && { fileSizeMatch: fileSizeText(one.fileSize, other.fileSize) }),
    ...(one.duration && other.duration && { durationMatch: durationText(one.duration, other.duration) }),
  };
}

/** The overall score. Without a fingerprint, the names have to tell alone. */
export function weigh({ artistScore, titleScore }: NameScores, bpmScore: number, fingerprintScore?: number): number {
  return fingerprintScore === undefined
    ? 0.475 * artistScore + 0.475 * titleScore + 0.05 * bpmScore
    : 0.4 * fingerprintScore + 0.275 * artistScore + 0.275 * titleScore + 0.05 * bpmScore;
}

function createLowConfidenceScore(reason: string): TrackMatchScore {
  const reasoning = { artistMatch: reason, titleMatch: reason, bpmMatch: 'N/A' };
  return { overall: 0, artistScore: 0, titleScore: 0, bpmScore: 0, confidence: 'low', reasoning };
}

function determineConfidence({ overall, artistScore, titleScore, fingerprintScore = 0 }: FieldScores) {
  if (fingerprintScore >= 85 || overall >= 90 || (fingerprintScore >= 70 && overall >= 75)) return 'high';
  return Math.abs(artistScore - titleScore) > 30 || overall < 70 ? 'low' : 'medium';
}

function classifyDuplicateType(one: MatchableTrack, other: MatchableTrack, scores: FieldScores): DuplicateType {
  const { overall, artistScore, titleScore, fingerprintScore = 0 } = scores;
  const sameFile =
    one.fileSize && other.fileSize && relativeDifference(one.fileSize, other.fileSize) > 5 ? 'metadata' : 'exact';
  if (one.filePath && one.filePath === other.filePath) return 'false';
  if (fingerprintScore >= 90) return sameFile;
  if (fingerprintScore >= 70) return 'probable';
  if (overall >= 98 && artistScore >= 98 && titleScore >= 98) return sameFile;
  if (overall >= 85) return 'probable';
  if (artistScore >= 90 && titleScore >= 60 && titleScore < 85) return 'version';
  if (artistScore >= 85 && overall >= 70) return 'version';
  return overall >= 70 ? 'probable' : 'false';
}

/** In percent of the larger one. */
function relativeDifference(one: number, other: number): number {
  return (Math.abs(one - other) / Math.max(one, other)) * 100;
}

/** Texts for a score from their minimum on, highest first. */
type Texts = readonly (readonly [minimum: number, text: string])[];

const ARTIST_TEXTS: Texts = [
  [95, 'Exact match'],
  [85, 'Very similar (minor differences)'],
  [70, 'Similar (feature artist or formatting differences)'],
  [50, 'Partial match'],
  [0, 'Different artists'],
];
const TITLE_TEXTS: Texts = [
  [95, 'Exact match'],
  [85, 'Very similar (minor formatting differences)'],
  [70, 'Similar (version or remix differences)'],
  [50, 'Partial match'],
  [0, 'Different titles'],
];
const BPM_TEXTS: Texts = [
  [0.85, 'Very close BPM'],
  [0.6, 'Similar BPM'],
  [0.3, 'Different BPM'],
  [0, 'Significantly different BPM'],
];
const BPM_RELATIONSHIPS: Partial<Record<BpmSimilarity['relationship'], string>> = {
  exact: 'Exact BPM match',
  'half-time': 'Half-time relationship detected',
  'double-time': 'Double-time relationship detected',
  'pitch-shifted': 'Pitch-shifted version detected',
};

function textFor(score: number, texts: Texts): string {
  return texts.find(([minimum]) => score >= minimum)?.[1] ?? '';
}

function bpmText({ score, relationship }: BpmSimilarity): string {
  return BPM_RELATIONSHIPS[relationship] ?? textFor(score, BPM_TEXTS);
}

const CLOSENESS = ['Identical', 'Very similar', 'Similar', 'Different'];

/** How close two values are, by the limits between the words. */
function closeness(difference: number, limits: number[]): string {
  return CLOSENESS[limits.findIndex((limit) => difference < limit)] ?? 'Significantly different';
}

const fileSizeText = (one: number, other: number) =>
  `${closeness(relativeDifference(one, other), [1, 5, 10, 20])} file size`;
const durationText = (one: number, other: number) => `${closeness(Math.abs(one - other), [1, 3, 5, 10])} duration`;
