export const useHandleBuildPlanClick = () => ({ handleBuildPlanClick: (_event?: Event) => {} });
