import type { AudioAnalysisRequest, AudioAnalysisResult } from '../../common/audio';

type FailureDetails = Pick<Extract<AudioAnalysisResult, { success: false }>, 'isTooBig'>;

/** One song to analyse. It is answered once, by whoever comes first. */
export class AnalysisJob {
  readonly request: AudioAnalysisRequest;
  /** Decoding it takes so much memory that nothing else may run beside it. */
  readonly isAlone: boolean;
  readonly answer: Promise<AudioAnalysisResult>;
  isAnswered = false;
  #resolve: (result: AudioAnalysisResult) => void = () => undefined;

  constructor(request: AudioAnalysisRequest, { isAlone }: { isAlone: boolean }) {
    this.request = request;
    this.isAlone = isAlone;
    this.answer = new Promise((resolve) => {
      this.#resolve = resolve;
    });
  }

  settle(result: AudioAnalysisResult): void {
    this.isAnswered = true;
    this.#resolve(result);
  }

  fail(error: string, details?: FailureDetails): void {
    this.settle(failedResult(this.request.jobId, error, details));
  }
}

export function failedResult(jobId: string, error: string, details?: FailureDetails): AudioAnalysisResult {
  return { jobId, success: false, error, ...details, results: {} };
}
