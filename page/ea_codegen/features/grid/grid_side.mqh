if(!{{side}}GridInitialized) {{side}}GridUnit = {{unit}};
{{side}}GridStart = start;
{{tiers}}
{{side}}GridCount = gridIndex;
if({{side}}GridInitialized) return;
{{side}}GridInitialized = true;
Print("{{SIDE}} Grid Initialized: ", gridIndex, " levels from ", start);
