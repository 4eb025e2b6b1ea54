import { useMemo } from "react";
import { useParams } from "react-router";
import { SharedConversationPage } from "#/components/features/chat/shared-view/shared-conversation-page.tsx";
import { NavigationProvider, useNavigation } from "#/hooks/page/navigation-context.ts";
import { NavigationContextProvider } from "#/hooks/page/navigation-context-provider.tsx";

function Page() {
  const { conversationId = "" } = useParams();
  const navigation = useNavigation();
  // It isn't the user's: nothing on the page may ask for its record, or offer to change it.
  const value = useMemo(() => ({ ...navigation, conversationId: null }), [navigation]);
  return (
    <NavigationProvider value={value}>
      <SharedConversationPage key={conversationId} conversationId={conversationId} />
    </NavigationProvider>
  );
}

export default function SharedConversationRoute() {
  return (
    <NavigationContextProvider>
      <Page />
    </NavigationContextProvider>
  );
}
