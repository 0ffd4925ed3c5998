let answer: Date | null = null

/** What the next pickers give; null is a person who cancels. */
export const answerPickerWith = (picked: Date | null) => {
  answer = picked
}

export const pickDate = async () => answer
export const pickTime = async () => answer
