/** The name of a stored file, without the random part that prevents others from guessing its address. */
export const fileName = (address: string) => address.replace(/^.*\//, '').replace(/-[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}(?=\.)/, '');
