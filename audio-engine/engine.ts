/*
 * Starts the analysis, but only where the page has its bridge.
 */
import { AudioAnalysisEngine } from './audio-analysis-engine';

if (globalThis.audioEngineIPC) new AudioAnalysisEngine(globalThis.audioEngineIPC).initialize();
