/** Why a sale, an instalment or a registration was not made, in words for the cashier. */
export interface Refusal {
  success: false
  message: string
}

export function refusal(message: string): Refusal {
  return { success: false, message }
}
