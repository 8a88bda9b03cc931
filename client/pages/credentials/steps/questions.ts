/**
 * Turns the service's answer into questions with string ids. Wordings come as JSON text keyed by
 * question code; a code without one is shown itself.
 */
export interface Question {
  id: string;
  wording: string;
}

export function questionsOf(answer: {
  getSecurityQuestionDto: { questionId: number; questionCode: string }[];
  secQuestionLabels: string;
}): Question[] {
  const wordings: Record<string, string | undefined> = JSON.parse(answer.secQuestionLabels);
  return answer.getSecurityQuestionDto.map(({ questionId, questionCode }) => ({
    id: String(questionId),
    wording: wordings[questionCode] ?? questionCode,
  }));
}
