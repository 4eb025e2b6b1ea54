/** A message as the composer's hosts put it together. */
export type MessageAction = {
  action: "message";
  args: {
    content: string;
    /** Web or data addresses of the images that travel within the message. */
    image_urls: string[];
    /** Names of the files that were uploaded for it. */
    file_urls: string[];
    timestamp: string;
  };
};

export const createMessageAction = (
  content: string,
  imageUrls: string[],
  fileUrls: string[],
  timestamp: string,
): MessageAction => ({
  action: "message",
  args: { content, image_urls: imageUrls, file_urls: fileUrls, timestamp },
});
