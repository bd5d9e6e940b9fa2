double spacingUnit = {{unit}};
{{tiers}}
{{side}}GridCount = gridIndex;
{{side}}GridInitialized = true;
Print("{{SIDE}} Grid Initialized: ", gridIndex, " levels from ", start);
